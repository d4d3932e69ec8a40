import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { addTask } from "../../../goods/model/madeToOrderChecklist";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import { createPosSaleStore } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { getCustomOrderFollowUp, mayBeTakenAlong, saveCustomOrderDetails } from "./customOrderFollowUp";

const cake = { id: "o1", orderNumber: "QV-7", customOrder: { enabled: true, statusId: "created" } } as OrderRecord;

function openDetails() {
  const sale = createPosSaleStore({ customOrderFollowUp: cake });
  const actions = {
    saveCustomOrderLocalFirst: vi.fn(async (_save: { order: object; customOrder: object }) => {}),
    onCustomOrderNotification: vi.fn(),
    showNotification: vi.fn(),
  };
  return { stores: { sale, shell: createStore(() => createTestShell({ actions })) }, sale, ...actions };
}

const checklist = addTask(addTask(addTask([]))).map((task, place) => ({
  ...task,
  text: [" Hornear ", " ", "Decorar"][place] ?? "",
}));

test.each([
  {
    omit: false,
    completedAt: expect.any(String),
    event: "custom_order_status_changed",
    message: "Detalles del encargo guardados localmente.",
  },
  {
    omit: true,
    completedAt: null,
    event: "custom_order_pending_attention",
    message: "Encargo creado. Puedes completar detalles despues.",
  },
])(
  "what was noted is kept, also by who leaves the rest for later: $omit",
  async ({ omit, completedAt, event, message }) => {
    const { stores, sale, ...shell } = openDetails();
    await saveCustomOrderDetails(stores, { note: " Sin azúcar ", dueDate: "", checklist }, { omit });
    expect(shell.saveCustomOrderLocalFirst.mock.lastCall?.[0].customOrder).toMatchObject({
      note: "Sin azúcar",
      dueDate: null,
      followUpCompletedAt: completedAt,
      checklistEnabled: true,
      checklist: [
        { text: "Hornear", done: false, order: 0 },
        { text: "Decorar", done: false, order: 2 },
      ],
    });
    expect(shell.onCustomOrderNotification).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ eventType: event, orderId: "o1", status: "created" }),
    );
    expect(shell.showNotification).toHaveBeenCalledExactlyOnceWith(message);
    expect(sale.getState().customOrderFollowUp).toBeNull();
  },
);

test("what was ready, paid and taken along is nobody's work", async () => {
  const { stores, sale, ...shell } = openDetails();
  await saveCustomOrderDetails(stores, { note: "", dueDate: "", checklist: [] }, { isTaken: true });
  const work = { isCompleted: true, statusId: "delivered", completedAt: expect.any(String) };
  expect(shell.saveCustomOrderLocalFirst.mock.lastCall?.[0].customOrder).toMatchObject(work);
  expect(shell.onCustomOrderNotification).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ eventType: "custom_order_completed", status: "delivered" }),
  );
  expect(sale.getState().customOrderFollowUp).toBeNull();
  // It was another customer's.
  await shell.showNotification.mock.lastCall?.[2].onClick();
  const begun = { isCompleted: false, statusId: "created", completedAt: null };
  expect(shell.saveCustomOrderLocalFirst.mock.lastCall?.[0]).toMatchObject({
    order: { customOrder: work },
    customOrder: begun,
  });
  const paid = { ...cake, saleId: "v1", paymentMethod: "Efectivo" };
  const isOffered = [paid, cake, { ...paid, shipping: { enabled: true } }].map((order) =>
    mayBeTakenAlong(order as OrderRecord),
  );
  expect(isOffered).toEqual([true, false, false]);
});

test("what the device can't keep stays open, and nobody is told of it", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { stores, sale, ...shell } = openDetails();
  shell.saveCustomOrderLocalFirst.mockRejectedValueOnce(new Error("quota"));
  await saveCustomOrderDetails(stores, { note: "", dueDate: "", checklist: [] });
  const failure = "No se pudieron guardar los detalles del encargo en la cola local.";
  expect(shell.showNotification).toHaveBeenCalledExactlyOnceWith(failure, "error");
  expect(shell.onCustomOrderNotification).not.toHaveBeenCalled();
  expect(sale.getState().customOrderFollowUp).toBe(cake);
});

test("only an order with something to make asks for its details", () => {
  expect([cake, { ...cake, customOrder: null }, null, undefined].map(getCustomOrderFollowUp)).toEqual([
    cake,
    null,
    null,
    null,
  ]);
});
