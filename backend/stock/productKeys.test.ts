import { expect, test, vi } from "vitest";
import { Database } from "../database";
import { followWrites } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findCodePlaces, keepProductKeys, productKeysFollower } from "./productKeys";

test("a product whose record is broken keeps no other one's codes from being found", async () => {
  const database = await Database.open();
  followWrites(database, [productKeysFollower]);
  await keepProductKeys((decide) => database.change((draft) => decide({ draft } as never)), "ana");
  const report = vi.spyOn(console, "warn").mockReturnValue();
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("inventory", "broken", { storeId: "s1", name: "Jabón", componentItems: 5 });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", barcode: "770-1" });
  });
  const place = { ownerUid: "ana", storeId: "s1" };
  const find = () => database.change((draft) => findCodePlaces(draft, place, "7701"));
  await expect.poll(find).toMatchObject([{ productId: "soap" }]);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});
