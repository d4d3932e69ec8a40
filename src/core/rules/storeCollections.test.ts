/*
 * Checks which collections a module key leads to, which records count as a profile's, and how
 * repeated references are dropped. The order of the results counts too, since `toEqual` compares
 * lists place by place.
 */
import { expect, test } from "vitest";
import { collectProfileRecordRefs, dedupeCollectionRefs, getModuleCollections } from "./storeCollections";

test("a part of the application knows what it needs, and an unknown one needs nothing", () => {
  expect(getModuleCollections("finances")).toEqual([
    "sales",
    "finances",
    "inventory",
    "orders",
    "support_chats",
    "internal_chats",
  ]);
  expect(getModuleCollections()).toEqual(getModuleCollections("pos"));
  // `toString` is inherited by plain objects, so only the check for an own key makes this list
  // empty.
  expect(getModuleCollections("toString")).toEqual([]);
});

test("a sale made by one profile and charged by another belongs to both", () => {
  const records = {
    profiles: [{ id: "ana" }, { id: "eva" }],
    sales: [
      { id: "s1", sellerId: "ana", profileId: "eva" },
      { id: "s2", sellerId: "eva" },
    ],
    finances: [],
    discountRequests: [{ id: "d1", cashierId: "ana" }],
    shifts: [{ id: "t1", profileId: "ana" }],
  };
  const idsOf = (profileId: string, includesProfile?: boolean) =>
    collectProfileRecordRefs(profileId, records, includesProfile).map(
      ({ collectionName, id }) => `${collectionName}/${id}`,
    );
  expect(idsOf("ana")).toEqual(["profiles/ana", "sales/s1", "discount_requests/d1", "shifts/t1"]);
  // One matching owner field is enough: s1 names eva as `profileId`, s2 as `sellerId`.
  expect(idsOf("eva", false)).toEqual(["sales/s1", "sales/s2"]);
});

test("a record that is named twice is deleted once", () => {
  const [sale, order] = [
    { collectionName: "sales", id: "1" },
    { collectionName: "orders", id: "1" },
  ];
  // The key joins collection and id, so "sales/1" and "orders/1" both stay.
  expect(dedupeCollectionRefs([sale, order, { ...sale }, { collectionName: "sales", id: "" }])).toEqual([sale, order]);
});
