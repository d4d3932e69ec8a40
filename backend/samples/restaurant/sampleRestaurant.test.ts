/*
 * Adds the sample restaurant to an empty database and checks the stored orders as a whole: their
 * states, tables, numbers and how many are open.
 */
import { expect, test } from "vitest";
import { RESTAURANT_ORDER_STATUSES } from "../../../src/restaurant/orders/orderContract";
import { Database } from "../../database";
import { findRestaurant } from "../../restaurant/openRestaurant";
import { listOpenOrders } from "../../restaurant/restaurantOrders";
import { addSampleRestaurant, SAMPLE_RESTAURANT_ID } from "./sampleRestaurant";

test("a new account's restaurant has orders in every state, at tables that are there", async () => {
  const database = await Database.open();
  const owner = { uid: "ana", name: "Ana", email: "ana@quorvi.test" };
  await addSampleRestaurant(database, owner);
  // The second call meets a store that already exists, so the expectations below also have to hold
  // after a repetition.
  await addSampleRestaurant(database, owner);
  await database.change((draft) => {
    const restaurant = findRestaurant(draft, { ownerUid: "ana", storeId: SAMPLE_RESTAURANT_ID });
    if (!restaurant) throw new Error("There is no restaurant.");
    const orders = restaurant.account.find("orders", { storeId: SAMPLE_RESTAURANT_ID }).map(([, order]) => order);
    const states = orders.map(({ restaurantStatus }) => restaurantStatus);
    // Comparing sets ignores how often a state occurs, but fails both for a state that no order
    // has and for one that the contract doesn't know.
    expect(new Set(states)).toEqual(new Set(Object.values(RESTAURANT_ORDER_STATUSES)));
    expect(orders.filter(({ restaurantSource, tableId }) => restaurantSource === "table" && !tableId)).toEqual([]);
    // A repeated order number would make the set smaller than the list.
    expect(new Set(orders.map(({ orderNumber }) => orderNumber)).size).toBe(orders.length);
    expect(listOpenOrders(restaurant)).toHaveLength(12);
  });
});
