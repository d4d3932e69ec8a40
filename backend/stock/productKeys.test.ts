/*
 * Checks that products stay findable by code when one has a number where its list of components
 * belongs. The products are written as documents, the follower derives their key rows, and the
 * search reads those rows.
 */
import { expect, test } from "vitest";
import { Database } from "../database";
import { followWrites } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findCodePlaces, keepProductKeys, productKeysFollower } from "./productKeys";

test("a product whose record is broken is found by its codes like any other", async () => {
  const database = await Database.open();
  followWrites(database, [productKeysFollower]);
  // The follower skips an account without a row in the table of keyed inventories. Running this on
  // the empty inventory stores that row, so the two products below get keys.
  await keepProductKeys((decide) => database.change((draft) => decide({ draft } as never)), "ana");
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("inventory", "broken", { storeId: "s1", name: "Jabón", barcode: "770-1", componentItems: 5 });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", barcode: "770-1" });
  });
  const place = { ownerUid: "ana", storeId: "s1" };
  const find = () => database.change((draft) => findCodePlaces(draft, place, "7701").map(({ productId }) => productId));
  await expect.poll(find).toEqual(["broken", "soap"]);
});
