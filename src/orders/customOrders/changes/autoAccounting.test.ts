import { expect, test, vi } from "vitest";
import type { StoreRow } from "../../../core/rules/storeRow";
import { createAutoAccounting } from "./autoAccounting";

const today = "2026-03-05";
const finished = (id: string, work: object = {}, order: object = {}): StoreRow => ({
  id,
  storeId: "s1",
  orderNumber: `QV-${id}`,
  paymentMethod: "Efectivo",
  paymentStatus: "paid",
  ...order,
  customOrder: { enabled: true, statusId: "done", isCompleted: true, completedAt: `${today}T12:00:00`, ...work },
});

test("work that was finished today and paid becomes a sale, each once, and what fails stops no other", async () => {
  const orders = [
    finished("refused"),
    finished("cake"),
    finished("bread"),
    finished("yesterday", { completedAt: "2026-03-04T12:00:00" }),
    finished("sold", {}, { saleId: "sale-1" }),
    finished("being-made", {
      statusId: "production",
      isCompleted: false,
      completedAt: null,
      updatedAt: `${today}T12:00:00`,
    }),
    finished("moving"),
  ];
  const situation = { orders, sales: [], today, canReachCloud: false };
  const showNotification = vi.fn();
  const accountForCustomOrder = vi.fn(async (order: StoreRow) => {
    if (order.id === "refused") throw new Error("permission-denied");
    order.saleId = `sale-${order.id}`;
    return true;
  });
  const run = createAutoAccounting({
    showNotification,
    accountForCustomOrder,
    readSituation: () => situation,
    isMoving: (id) => id === "moving",
  });
  await run();
  expect(accountForCustomOrder).not.toHaveBeenCalled();
  situation.canReachCloud = true;
  // Each order that becomes a sale changes the lists, and runs it again.
  await Promise.all([run(), run()]);
  await run();
  expect(accountForCustomOrder.mock.calls.map(([order]) => order.id)).toEqual(["refused", "cake", "bread"]);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("2 encargos contabilizados en ventas.");
});
