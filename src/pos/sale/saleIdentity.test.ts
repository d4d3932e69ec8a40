import { expect, test } from "vitest";
import { identifySale } from "./saleIdentity";

const coffee = { id: "coffee", cartKey: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 1 };
const tried = { mark: "m1", orderNumber: "QV-1", startedAt: "2026-03-05" };

test.each([
  {
    what: "a cart that nobody charged yet stays one sale while it grows",
    identity: { ...tried, startedAt: "" },
    isSame: true,
  },
  { what: "after a try, another cart is another sale", identity: tried, isSame: false },
  {
    what: "while the cloud may have it, it is asked for that sale first",
    identity: { ...tried, isUnanswered: true },
    isSame: true,
  },
])("$what", ({ identity, isSame }) => {
  expect(identifySale({ cart: [coffee, coffee], identity }, [coffee])?.mark === "m1").toBe(isSame);
});
