/*
 * Checks what becomes of work in the making when the goods of its order change, and what the
 * seller is told. Both sides of a comparison come from the same builder: one order is built and
 * then altered by hand as if work had begun, and a second is built from the changed goods and
 * merged into it. A separate table covers the advice for finished work, which compares quantities
 * only and needs no built order.
 */
import { expect, test } from "vitest";
import { buildCustomOrderFromItems } from "./customOrder";
import { explainFinishedWork, followOrderedGoods } from "./orderedGoods";

const now = "2026-03-05T10:00:00.000Z";
const given = { hasShipping: false, paymentMethod: "Efectivo", now };
const task = (id: string, text: string) => ({ id, text, done: false, order: 0 });
const cake = {
  id: "p1",
  name: "Torta",
  price: 50_000,
  cost: 20_000,
  quantity: 1,
  madeToOrder: true,
  madeToOrderChecklist: [task("a", "Hornear"), task("b", "Decorar")],
};

test("work goes on for the goods that stay in a changed order, and for no others", () => {
  const flan = { ...cake, id: "p2", name: "Flan" };
  const ordered = buildCustomOrderFromItems({ ...given, items: [cake, flan] });
  // The first task is the cake's "Hornear". Marking it done below shows whether progress survives
  // the merge.
  const [bake, ...others] = ordered?.checklist ?? [];
  const own = { id: "own", text: "Llamar a Marta", done: false, order: 500 };
  const begun = {
    ...ordered,
    statusId: "production",
    note: "Sin azúcar",
    checklist: [{ ...bake, done: true }, ...others, own],
  };
  // The cart knows no tasks of what was sold before.
  const kept = { ...cake, quantity: 2, madeToOrderChecklist: undefined };
  // Its task has the same id "a" as one of the cake's, so the merge has to give new tasks ids of
  // their own.
  const bread = {
    ...cake,
    id: "p3",
    name: "Pan",
    madeToOrderChecklist: [{ id: "a", text: "Amasar", done: false, order: 0 }],
  };
  // The flan is left out, so its tasks must go. The cake doubles from 1 to 2, but the work is
  // still in production and keeps its step.
  const changed = followOrderedGoods(begun, buildCustomOrderFromItems({ ...given, items: [bread, kept] }));
  // New tasks come after the highest order that was kept: the own task has 500, so "Pan: Amasar"
  // gets 501.
  expect(changed).toMatchObject({
    statusId: "production",
    note: "Sin azúcar",
    products: [
      { name: "Pan", checklist: [{ text: "Amasar" }] },
      { name: "Torta", quantity: 2, checklist: [{ text: "Hornear" }, { text: "Decorar" }] },
    ],
    checklist: [
      { text: "Torta: Hornear", done: true },
      { text: "Torta: Decorar" },
      { text: "Llamar a Marta" },
      { text: "Pan: Amasar", order: 501 },
    ],
  });
  expect(followOrderedGoods(begun, null)).toBeUndefined();

  const finished = { ...begun, statusId: "done", isCompleted: true, completedAt: now };
  const change = (...items: (typeof cake)[]) =>
    followOrderedGoods(finished, buildCustomOrderFromItems({ ...given, items }));
  // Losing the flan adds nothing to make, so finished work stays finished.
  expect(change(cake)).toMatchObject({ statusId: "done", isCompleted: true });
  const more = { ...cake, quantity: cake.quantity + 1 };
  for (const changed of [change(cake, bread), change(more)]) {
    expect(changed).toMatchObject({ statusId: "created", isCompleted: false, completedAt: null });
  }
  // Work that only waits for payment counts as finished too, even with isCompleted false, so new
  // bread reopens it.
  const owed = { ...finished, statusId: "payment_pending", isCompleted: false };
  const together = buildCustomOrderFromItems({ ...given, items: [cake, bread] });
  expect(followOrderedGoods(owed, together)).toMatchObject({ statusId: "created" });
});

test.each([
  { what: "more for finished work", statusId: "payment_pending", quantity: 13, isTold: true },
  { what: "less for finished work", statusId: "payment_pending", quantity: 11, isTold: false },
  { what: "more for work that goes on", statusId: "production", quantity: 13, isTold: false },
])("whoever sells $what hears that nobody is told: $isTold", ({ statusId, quantity, isTold }) => {
  // The croissants aren't made to order, yet 13 against 12 counts as more: the advice looks at all
  // goods.
  const croissants = { id: "p2", name: "Croissant", quantity: 12 };
  const changed = { customOrder: { enabled: true, statusId }, items: [cake, { ...croissants, quantity }] };
  const advice = isTold ? "Este encargo ya está terminado. Si falta hacer algo, cambia su estado." : "";
  expect(explainFinishedWork({ items: [cake, croissants] }, changed)).toBe(advice);
});
