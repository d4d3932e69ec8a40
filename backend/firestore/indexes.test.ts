import { expect, test } from "vitest";
import { liveCollections, syncedCollections } from "../../src/core/backend/collectionSettings";
import { accountDataPath } from "../plainDocuments";
import { type IndexDefinitions, requireIndexes } from "./indexes";

/**
 * Reads fields from a short form. In "storeId tags[] updatedAt-", the index holds the elements of `tags`, and
 * `updatedAt` with the newest first.
 */
const readFields = (text: string) =>
  text.split(" ").map((field) => {
    const fieldPath = field.replace(/\[\]$|-$/, "");
    if (field.endsWith("[]")) return { fieldPath, arrayConfig: "CONTAINS" };
    return { fieldPath, order: field.endsWith("-") ? "DESCENDING" : "ASCENDING" };
  });

const deployed: IndexDefinitions = {
  indexes: ["storeId updatedAt-", "status updatedAt-", "storeId tags[]", "total name"].map((fields) => {
    return { collectionGroup: "orders", queryScope: "COLLECTION", fields: readFields(fields) };
  }),
  fieldOverrides: [{ collectionGroup: "orders", fieldPath: "history", indexes: [] }],
};

/** `compared` names the fields that have to have a certain value. */
function ask(compared: string, order: string, collection = "shops/s1/orders"): void {
  const way = compared ? readFields(compared) : [];
  const conditions = way.map(({ fieldPath, arrayConfig }) => {
    return { fieldPath, use: arrayConfig ? ("element" as const) : ("value" as const) };
  });
  const wanted = readFields(order).map(({ fieldPath, order: direction }) => {
    return { field: { fieldPath }, direction: direction === "DESCENDING" ? -1 : 1 };
  });
  requireIndexes(collection, [conditions], wanted, deployed);
}

test.each([
  { compared: "", order: "__name__", reason: "documents lie in the order of their names" },
  { compared: "", order: "total- __name__-", reason: "each field has an index" },
  { compared: "total", order: "total- __name__-", reason: "each field has an index in both directions" },
  { compared: "tags[]", order: "__name__", reason: "each list has an index" },
  { compared: "storeId total color", order: "__name__", reason: "indexes of single fields are merged" },
  { compared: "storeId", order: "updatedAt- __name__-", reason: "there is such an index" },
  { compared: "status storeId", order: "updatedAt- __name__-", reason: "indexes that end alike are merged" },
  { compared: "tags[] storeId", order: "__name__", reason: "there is such an index, whatever its order" },
  { compared: "", order: "total name __name__", reason: "there is such an index" },
])("a query for '$compared' by '$order' is answered: $reason", ({ compared, order }) => {
  expect(() => ask(compared, order)).not.toThrow();
});

test.each([
  { compared: "storeId", order: "updatedAt __name__", missing: "storeId updatedAt" },
  { compared: "storeId color", order: "updatedAt- __name__-", missing: "storeId color updatedAt-" },
  { compared: "storeId", order: "updatedAt- __name__", missing: "storeId updatedAt- __name__" },
  { compared: "storeId", order: "__name__-", missing: "storeId __name__-" },
  { compared: "tags[] status", order: "__name__", missing: "tags[] status" },
  { compared: "", order: "total color __name__", missing: "total color" },
  { compared: "history.price", order: "__name__", missing: "history.price" },
])("a query for '$compared' by '$order' is told which index it lacks", ({ compared, order, missing }) => {
  const index = { collectionGroup: "orders", queryScope: "COLLECTION", fields: readFields(missing) };
  const message = expect.stringContaining(`\n${JSON.stringify(index, null, 2)}`);
  expect(() => ask(compared, order)).toThrow(expect.objectContaining({ status: "FAILED_PRECONDITION", message }));
});

test("an index serves its own collection", () => {
  expect(() => ask("storeId", "updatedAt- __name__-", "shops/s1/sales")).toThrow("requires an index");
});

test.each(syncedCollections)("devices find in a project what has changed in %s", (collection) => {
  const ofStore = [[{ fieldPath: "storeId", use: "value" as const }]];
  const follow = (...directions: number[]) => {
    for (const direction of directions) {
      const order = ["updatedAt", "__name__"].map((fieldPath) => ({ field: { fieldPath }, direction }));
      requireIndexes(accountDataPath("ana") + collection, ofStore, order);
    }
  };
  expect(() => (liveCollections.includes(collection) ? follow(1, -1) : follow(1))).not.toThrow();
});
