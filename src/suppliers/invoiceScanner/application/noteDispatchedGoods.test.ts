/*
 * Checks that goods that left with an invoice reach the store's movement log as negative
 * differences, with the invoice's number and the profile.
 */
import { expect, test } from "vitest";
import { readInventoryMovementLog } from "../../../inventory/movements/movementLog";
import { noteDispatchedGoods } from "./noteDispatchedGoods";

test("the report of movements knows what left with an invoice", () => {
  const goods = { productId: "soap", componentId: "", name: "Jabón", quantity: 2, documentNumber: "FE-1" };
  const rice = { ...goods, productId: "rice", name: "Arroz", quantity: 5 };
  noteDispatchedGoods("s1", "scan", [goods, rice], { id: "ana", name: "Ana" });
  // The log gives the goods back in reverse order, so rice, passed last, stands first.
  expect(readInventoryMovementLog("s1")).toMatchObject([
    { productId: "rice", difference: -5 },
    { productId: "soap", difference: -2, reference: "FE-1", profileName: "Ana" },
  ]);
});
