/*
 * Tests how staff describe dishes, mark them as sold out and record waste, by calling the menu
 * functions and then reading the stored documents. The tests share one database and one
 * restaurant, and run in the order written. Each leaves its changes to the next, so a test that
 * needs certain profiles or stock sets them itself. Saved dishes are checked in the store's
 * profiles, the sold-out mark also in the inventory, and waste in both the stock and its
 * movements.
 */
import { afterAll, expect, test } from "vitest";
import { findGastronomyProfile, MOST_PROFILES } from "../../src/goods/menu/gastronomyProfile";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantMenuFunctions as functions } from "../functions/restaurantMenu";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";

const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
const ask = (name: string, request: object): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, { ...place, ...request });
/**
 * Runs any work on the account in one database change. Despite its name it also writes, where the
 * work sets, merges or deletes documents.
 */
const read = <Result>(use: (account: PlainDocuments) => Result): Promise<Result> =>
  database.change((draft) => use(new PlainDocuments(draft, accountDataPath("ana"))));
const readProfile = async (productId: string) =>
  findGastronomyProfile((await read((account) => account.get("stores", "s1")))?.restaurant, productId);
/**
 * Reads the mark on the inventory item, which has to agree with the one in the dish's profile.
 */
const isSoldOut = async () => (await read((account) => account.get("inventory", "soup")))?.restaurantSoldOut === true;

await read((account) => {
  account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true, selfOrderingEnabled: true } });
  account.set("inventory", "soup", { storeId: "s1", name: "Ajiaco", price: 18_000, cost: 4_000 });
  const componentItems = [{ id: "corn", name: "Maíz", stock: 10 }];
  account.set("inventory", "pantry", { storeId: "s1", componentGroup: true, name: "Despensa", componentItems });
});

/**
 * before is the profile as the form was opened. Fields that are the same in both weren't touched
 * by the form, so what others have saved in them meanwhile must stay.
 */
const save = (profile: object, before?: unknown) => ask("restaurantGastronomySaveProduct", { profile, before });

test("a form that was opened before undoes nothing: neither what others said of the dish, nor that it is sold out", async () => {
  // As long as there is no recipe, the inventory says what the dish costs.
  expect((await save({ productId: "soup" })).plateCost).toBe(4_000);
  const ingredients = [{ id: "a", groupId: "pantry", componentId: "corn", quantity: 2, unitCost: 500 }];
  const saved = await save({ productId: "soup", recipe: { enabled: true, ingredients }, allergens: ["maní"] });
  // Two portions of corn at 500 each make 1,000, which takes the place of the 4,000 from the
  // inventory.
  expect(saved.plateCost).toBe(1_000);
  const opened = saved.profile as PlainRecord;

  expect(await ask("restaurantGastronomySetSoldOut", { productId: "soup", soldOut: true })).toMatchObject({
    soldOut: true,
    reason: "Agotado temporalmente",
  });
  // Both forms start from the same opened profile. The second still holds the old preparation time
  // and no mark, but changes just the allergens, so 25 minutes and the mark must survive it.
  await save({ ...opened, prepMinutes: 25 }, opened);
  const late = await save({ ...opened, allergens: [] }, opened);
  expect(late.profile).toMatchObject({ prepMinutes: 25, allergens: [], manualSoldOut: true });
  expect(await isSoldOut()).toBe(true);

  // Here the form itself turns the mark from true to false, so the dish is on sale again.
  await save({ ...(late.profile as PlainRecord), manualSoldOut: false }, late.profile);
  expect(await isSoldOut()).toBe(false);
  await save({ ...opened, manualSoldOut: true, soldOutReason: "Agotado temporalmente" }, opened);
  // Takes back a mark that was set through a form, together with the reason saved with it.
  await ask("restaurantGastronomySetSoldOut", { productId: "soup", soldOut: false });
  expect(await readProfile("soup")).toMatchObject({ manualSoldOut: false, soldOutReason: "" });
  expect(await readProfile("soup")).toMatchObject({ prepMinutes: 25, allergens: [], recipe: { ingredients } });
  const store = await read((account) => account.get("stores", "s1"));
  expect(store?.restaurant).toMatchObject({ selfOrderingEnabled: true });
});

test("a restaurant that has described all the dishes that it can reads so, and can still change them", async () => {
  // One fewer than the limit, as the soup added below fills the last place.
  const others = Array.from({ length: MOST_PROFILES - 1 }, (_, place) => ({ productId: `dish-${place}` }));
  await read((account) => {
    const productGastronomyProfiles = [...others, { productId: "soup", manualSoldOut: true }];
    account.merge("stores", "s1", { restaurant: { productGastronomyProfiles } });
  });
  // Just a dish without a profile needs a further place. Changing dish-0 must still work with a
  // full list.
  await expect(save({ productId: "another" })).rejects.toThrow(`hasta ${MOST_PROFILES}`);
  await save({ productId: "dish-0", prepMinutes: 5 });
  expect(await readProfile("dish-0")).toMatchObject({ prepMinutes: 5 });

  // The mark is in the dish's profile, where earlier versions put it.
  await ask("restaurantGastronomySetSoldOut", { productId: "soup", soldOut: false });
  expect(await readProfile("soup")).toMatchObject({ manualSoldOut: false });
});

/**
 * The key stands for one form. Requests with the same key and profile are corrections of it, and a
 * new key is further waste.
 */
const waste = { groupId: "pantry", componentId: "corn", reason: "daño", idempotencyKey: "waste-1" };
const record = (changes: object) => ask("restaurantGastronomyRecordWaste", { ...waste, ...changes });
const readCorn = async () =>
  readRecords((await read((account) => account.get("inventory", "pantry"))) ?? {}, "componentItems")[0]?.stock;

test("what was thrown away leaves the stock once for each form, also where its values were corrected", async () => {
  // More than the 10 in stock is refused, and the sums below show that nothing was taken.
  await expect(record({ quantity: 11 })).rejects.toThrow("hay 10");
  // Sent three times, the form counts with its last value: 10 − 2.5 leaves 7.5, and a single
  // movement of −2.5 remains. The spaces around the note are removed.
  for (const quantity of [5, 5, 2.5]) await record({ quantity, note: " Se cayó " });
  expect(await readCorn()).toBe(7.5);
  const movements = await read((account) => account.find("stock_movements", { storeId: "s1" }));
  expect(movements.map(([, movement]) => movement)).toMatchObject([
    { type: "waste", reference: "Daño", note: "Se cayó", productId: "pantry", componentId: "corn", difference: -2.5 },
  ]);
  // Another key is another form, so 1 more is taken from the 7.5.
  await record({ quantity: 1, idempotencyKey: "waste-2" });
  expect(await readCorn()).toBe(6.5);

  // A colleague reads the form's id in the report of movements.
  await record({ quantity: 0.5, profileId: "cook" });
  // The key is that of the first form, but the profile is another, so 0.5 is taken in addition and
  // the 2.5 stay as they are.
  expect(await readCorn()).toBe(6);
});

test("a form that was noted before the update is known again after it, but not to a colleague", async () => {
  await read((account) => {
    // Back to 10, so the sums below don't depend on the test before.
    const componentItems = [{ id: "corn", name: "Maíz", stock: 10 }];
    account.update("inventory", "pantry", { componentItems });
    for (const name of ["Rosa", "Luis"]) account.set("profiles", name, { storeId: "s1", role: "master", name });
  });
  await record({ quantity: 2, profileId: "Rosa", idempotencyKey: "waste-3" });
  await read((account) => {
    // Moves the movement to an id without the profile's name, which is how it would have been
    // noted before the update.
    const noted = account.get("stock_movements", "s1-Rosa-waste-3-0");
    account.set("stock_movements", "s1-waste-3-0", noted ?? {});
    account.delete("stock_movements", "s1-Rosa-waste-3-0");
  });
  await record({ quantity: 3, profileId: "Rosa", idempotencyKey: "waste-3" });
  // Rosa's form is found under the old id and corrected from 2 to 3, so 10 − 3 leaves 7. Had it
  // been taken for a new one, 5 would be left.
  expect(await readCorn()).toBe(7);
  await record({ quantity: 1, profileId: "Luis", idempotencyKey: "waste-3" });
  // Luis uses the same key, but his form is his own and takes 1 more.
  expect(await readCorn()).toBe(6);
  await record({ quantity: 2, profileId: "Rosa", idempotencyKey: "waste-3" });
  // Rosa goes back to 2 while the 1 of Luis stays: 10 − 2 − 1 leaves 7.
  expect(await readCorn()).toBe(7);
});
