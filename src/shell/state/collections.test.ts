/*
 * Merges one malformed customer into the shared state and checks what the customers' reader makes
 * of it.
 */
import { expect, test } from "vitest";
import { mergeRowsIntoState, useCollections } from "./collections";

test("a customer with records in place of texts arrives with empty ones, so that lists can show and sort it", () => {
  // Its toString can't be called, so String() would throw on it.
  const wrong = { toString: "" } as never;
  mergeRowsIntoState("customers", [
    { id: "c1", storeId: "s1", name: wrong, phone: wrong, document: 79, email: wrong } as never,
  ]);
  expect(useCollections.getState().customers).toMatchObject([
    { id: "c1", name: "", phone: "", document: "79", email: "" },
  ]);
});
