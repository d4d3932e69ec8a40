import { afterAll, expect, test } from "vitest";
import { normalizeRestaurantCustomerProfile } from "../../src/restaurant/diners/customerProfile";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { followWrites } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { dinerFollower } from "../restaurant/diners/storedDiners";
import { findRestaurant } from "../restaurant/openRestaurant";
import { addRestaurantOrder, type OrderDetails } from "../restaurant/restaurantOrders";
import { callFrom } from "../testing/callFrom";
import { restaurantAccountFunctions } from "./restaurantAccounts";
import { restaurantDinerFunctions } from "./restaurantDiners";
import { restaurantOrderFunctions } from "./restaurantOrders";

const functions = { ...restaurantDinerFunctions, ...restaurantAccountFunctions, ...restaurantOrderFunctions };
const database = await Database.open();
afterAll(() => database.close());
followWrites(database, [dinerFollower]);

const place = { ownerUid: "ana", storeId: "s1" };
const older = { preferenceConsent: { accepted: true }, allergens: ["leche"] };

const change = (work: (account: PlainDocuments) => void) =>
  database.change((draft) => work(new PlainDocuments(draft, accountDataPath("ana"))));

await change((account) => {
  account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true } });
  account.set("customers", "eva", { storeId: "s1", name: "Eva", phone: "3090001122" });
  account.set("customers", "leo", { storeId: "s1", name: "Leo", restaurantProfile: older });
});

const ask = (name: string, request: PlainRecord) =>
  callFrom("10.0.0.1", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
    ...place,
    ...request,
  });

const read = async (customerId: string) =>
  normalizeRestaurantCustomerProfile((await ask("restaurantCustomerProfileGet", { customerId })).profile);

let count = 0;
const save = async (customerId: string, expectedRevision: number, profile: object, actionId = `form-${count++}`) => {
  const sent = { customerId, expectedRevision, profile: { ...profile }, actionId };
  return normalizeRestaurantCustomerProfile((await ask("restaurantCustomerProfileSave", sent)).profile);
};

const agreed = { preferenceConsent: { accepted: true, acceptedAt: "1999" } };

test("a form that is sent again counts once, and nobody overwrites what another device has saved meanwhile", async () => {
  const first = await save("eva", 0, { ...agreed, allergens: ["maní"] }, "lost");
  expect(first.preferenceConsent.acceptedAt).toMatch(/^20\d\d-/);
  const corrected = await save("eva", 0, { ...agreed, allergens: ["maní", "leche"] }, "lost");
  expect(corrected).toMatchObject({ allergens: ["maní", "leche"], preferenceConsent: first.preferenceConsent });
  await expect(save("eva", first.revision, agreed)).rejects.toThrow("Otro dispositivo cambió estas preferencias");
  expect(await read("eva")).toEqual(corrected);
});

test("what a linked diner can't eat is read with their orders, until they withdraw their consent", async () => {
  const take = (details: OrderDetails) =>
    database.change(
      asInCloud((draft) => {
        const restaurant = findRestaurant(draft, place);
        if (!restaurant) throw new Error("It is no restaurant.");
        const lines = [{ name: "Ajiaco", price: 18_000, quantity: 1, manual: true }];
        return addRestaurantOrder(restaurant, { lines, details });
      }),
    );
  const listAllergens = async () => {
    const { orders } = await ask("restaurantOperationsList", {});
    return (orders as PlainRecord[]).map(({ declaredAllergens }) => declaredAllergens);
  };
  const order = await take({ restaurantSource: "table", tableLabel: "Mesa 4" });
  // A guest who orders by phone is recognised by the number.
  await take({ restaurantSource: "delivery", customerPhone: "+57 309 000 1122" });
  expect(await listAllergens()).toEqual([[], ["maní", "leche"]]);
  const link = { orderId: order.id, checkId: "check-1", customerId: "eva", consentAccepted: true, actionId: "link" };
  await ask("restaurantLoyaltyLinkCheck", link);
  expect(await listAllergens()).toEqual([
    ["maní", "leche"],
    ["maní", "leche"],
  ]);

  const { revision } = await read("eva");
  const withdrawn = { preferenceConsent: { accepted: false }, allergens: ["maní"] };
  expect(await save("eva", revision, withdrawn)).toMatchObject({
    preferenceConsent: { accepted: false, revokedAt: expect.stringMatching(/^20/) },
    allergens: [],
  });
  expect(await listAllergens()).toEqual([[], []]);
  const left = [...database.tableNames()].flatMap((table) => [...database.rows(table)]);
  expect(JSON.stringify(left)).not.toContain("maní");
});

test("what an earlier version kept with the customer goes from there, and a deleted customer leaves nothing", async () => {
  expect(await read("leo")).toMatchObject({ allergens: ["leche"] });
  await save("leo", 0, { ...agreed, allergens: ["huevo"] });
  const kept = () => JSON.stringify([...database.tableNames()].flatMap((table) => [...database.rows(table)]));
  expect(kept()).not.toContain("restaurantProfile");
  await change((account) => account.delete("customers", "leo"));
  await expect.poll(kept).not.toContain("huevo");
});
