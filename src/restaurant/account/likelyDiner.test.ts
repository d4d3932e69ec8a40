import { expect, test } from "vitest";
import { findLikelyDiner } from "./likelyDiner";

const customers = [
  { id: "ana", name: "Ana Páez", phone: "300" },
  { id: "leo", name: "Leo", phone: "0" },
  { id: "leo2", name: "leo", phone: "311" },
  { id: "general", name: "General", isGeneralCustomer: true },
];

test.each([
  { customerPhone: "3 00", customerName: "Su hermano", diner: "ana" },
  { customerPhone: "0", customerName: "", diner: "" },
  { guestName: "ana paez ", customerName: "Leo", diner: "ana" },
  { customerName: "Leo", diner: "" },
  { customerName: "General", diner: "" },
])("$customerName $guestName $customerPhone is probably '$diner'", ({ diner, guestName = "", ...named }) => {
  expect(findLikelyDiner(customers, { customerPhone: "", ...named }, { guestName })).toBe(diner);
});
