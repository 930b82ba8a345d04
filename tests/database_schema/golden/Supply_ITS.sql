CREATE TABLE "LinkList" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT);
CREATE TABLE "LinkList_links" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value" INTEGER NOT NULL,
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "LinkList" ("id")
    ON DELETE CASCADE);
CREATE INDEX "LinkList_links_object_id_i"
  ON "LinkList_links" ("object_id");
CREATE INDEX "LinkList_links_index_i"
  ON "LinkList_links" ("index");
CREATE TABLE "Component" (
  "id" INTEGER NOT NULL PRIMARY KEY,
  "name" TEXT NOT NULL DEFAULT '',
  "icon" TEXT NOT NULL DEFAULT '');
CREATE TABLE "VMS" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "setback" REAL NULL DEFAULT 0,
  "initial_event" INTEGER NOT NULL DEFAULT -1);
CREATE TABLE "HAR" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "setback" REAL NULL DEFAULT 0,
  "initial_event" INTEGER NOT NULL DEFAULT -1);
CREATE TABLE "VSS" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "setback" REAL NULL DEFAULT 0,
  "initial_speed" INTEGER NOT NULL DEFAULT 35,
  "speed" TEXT NOT NULL DEFAULT 'list(35,40,45,55,60)');
CREATE TABLE "Depot" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "component" INTEGER NOT NULL,
  "link" INTEGER NOT NULL DEFAULT 0,
  "dir" INTEGER NOT NULL DEFAULT 0,
  "offset" REAL NULL DEFAULT 0,
  "setback" REAL NULL DEFAULT 0,
  "links" INTEGER NULL,
  "fleet_size" INTEGER NOT NULL DEFAULT 99999,
  "available" INTEGER NOT NULL DEFAULT 99999,
  CONSTRAINT "component_fk"
    FOREIGN KEY ("component")
    REFERENCES "Component" ("id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "links_fk"
    FOREIGN KEY ("links")
    REFERENCES "LinkList" ("id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "OpenShoulder" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "component" INTEGER NOT NULL,
  "links" INTEGER NULL,
  "open" INTEGER NOT NULL DEFAULT 0,
  CONSTRAINT "component_fk"
    FOREIGN KEY ("component")
    REFERENCES "Component" ("id")
    DEFERRABLE INITIALLY DEFERRED,
  CONSTRAINT "links_fk"
    FOREIGN KEY ("links")
    REFERENCES "LinkList" ("id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Action" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  "component" INTEGER NOT NULL,
  "name" TEXT NOT NULL DEFAULT '',
  "note" TEXT NOT NULL DEFAULT '',
  CONSTRAINT "component_fk"
    FOREIGN KEY ("component")
    REFERENCES "Component" ("id")
    DEFERRABLE INITIALLY DEFERRED);
CREATE TABLE "Action_keys" (
  "object_id" INTEGER NOT NULL,
  "index" INTEGER NOT NULL,
  "value" TEXT NULL,
  CONSTRAINT "object_id_fk"
    FOREIGN KEY ("object_id")
    REFERENCES "Action" ("id")
    ON DELETE CASCADE,
  CONSTRAINT "value_fk"
    FOREIGN KEY ("value")
    REFERENCES "Action_Key" ("key")
    DEFERRABLE INITIALLY DEFERRED);
CREATE INDEX "Action_keys_object_id_i"
  ON "Action_keys" ("object_id");
CREATE INDEX "Action_keys_index_i"
  ON "Action_keys" ("index");
CREATE TABLE "Action_Key" (
  "key" TEXT NOT NULL PRIMARY KEY,
  "value_type" TEXT NOT NULL DEFAULT '',
  "value_constraint" TEXT NOT NULL DEFAULT '',
  "required" INTEGER NOT NULL,
  "note" TEXT NOT NULL DEFAULT '');
