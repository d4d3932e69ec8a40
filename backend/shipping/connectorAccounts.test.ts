/*
 * Keeps, opens and forgets the access of two connectors in one database, where each step builds on
 * the row that the former one left.
 */
import { expect, test } from "vitest";
import { Database } from "../database";
import { beginStoreDeletion } from "../deletion/deletions";
import { forgetConnectorAccess, keepConnectorAccess, openConnectorAccess } from "./connectorAccounts";

test("what opens a store's accounts is kept encrypted, until each is left or the store is deleted", async () => {
  const database = await Database.open();
  const { secrets } = database;
  const place = { ownerUid: "ana", storeId: "s1" };
  const read = () =>
    database.change((draft) => ["envia", "shippo"].map((id) => openConnectorAccess({ draft, secrets }, place, id)));
  await database.change((draft) => {
    // Both keys share the store's single row, so the second call must leave the first entry in
    // place.
    keepConnectorAccess({ draft, secrets }, place, "envia", "key-1");
    keepConnectorAccess({ draft, secrets }, place, "shippo", "key-2");
  });
  expect(await read()).toEqual(["key-1", "key-2"]);
  // Both keys start with "key-", so either one stored unencrypted would fail here.
  expect(JSON.stringify([...database.rows("connector-accounts")])).not.toContain("key-");
  await database.change((draft) => forgetConnectorAccess(draft, place, "shippo"));
  expect(await read()).toEqual(["key-1", ""]);
  await database.change((draft) => beginStoreDeletion(draft, place));
  // A missing row opens as empty text, not as an error.
  expect(await read()).toEqual(["", ""]);
});
