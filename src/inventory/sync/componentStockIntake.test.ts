/*
 * Follows an intake of kits from the plan through the device's outbox to the cloud, and compares
 * the component group on both sides. A kit is counted through its components, so the records that
 * change are those of the group. The tests send operations by hand, which lets them choose the
 * order, repeat a send and change the cloud in between.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { planComponentStockIntake } from "../../goods/stock/componentStockIntake";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { createInventoryActions } from "./queueProductSync";

const { session, cloud } = await openTestShop();
const { inventoryOutboxHandlers } = await import("./inventoryOutboxHandlers");

/**
 * Sending is stubbed out, so a queued intake stays in the outbox until a test sends it.
 */
const { queueComponentStockIntake } = createInventoryActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show: vi.fn() }),
  sendNow: vi.fn(),
});

const parts: InventoryProduct = {
  id: "parts",
  storeId: "s1",
  name: "Partes",
  stock: 20,
  componentGroup: true,
  componentItems: [{ id: "screw", name: "Tornillo", stock: 20 }],
};
/**
 * Each kit takes 2 screws, so 3 kits that come in add 6 to the group.
 */
const kit: InventoryProduct = {
  id: "kit",
  storeId: "s1",
  name: "Kit",
  componentStockEnabled: true,
  componentGroupId: "parts",
  componentRequirements: [{ componentId: "screw", quantity: 2 }],
};

/**
 * Plans from the group as the caller read it, which may be out of date, and returns the operation
 * that was queued in the outbox.
 */
async function receive(quantity: number, group: InventoryProduct): Promise<OutboxOperation> {
  const updates = planComponentStockIntake({ product: kit, quantity, inventoryItems: [group] });
  const { clientMutationId } = await queueComponentStockIntake({ product: kit, variantId: "", quantity, updates });
  return (await getLocalDbRecord<OutboxOperation>("outbox", clientMutationId)) ?? expect.fail();
}

const send = (operation: OutboxOperation) => inventoryOutboxHandlers["product:update"]?.(operation, session);
const readDevice = async () => (await getLocalDbRecord<InventoryProduct>("inventory", "parts")) ?? expect.fail();
const holding = (stock: number) => ({ stock, componentItems: [{ id: "screw", stock }] });

test("kits that came in add their components to what other devices have left, once and in turn", async () => {
  await cloud((store) => store.set("inventory", "parts", { ...parts, ...holding(15) }));
  // Another window has sold some units since this one read the group.
  await putLocalDbRecord("inventory", { ...parts, ...holding(18) });
  // Planned from a group of 20, but the device holds 18 by now: 18 + 6 gives 24. Writing the
  // planned total would give 26 and lose the other window's sales.
  const first = await receive(3, parts);
  expect(await readDevice()).toMatchObject({ ...holding(24), localFirst: { status: "pending" } });
  const second = await receive(1, await readDevice());
  // The first intake of the same group is still waiting, so the second may not overtake it.
  await expect(send(second)).rejects.toThrow("earlier-change-pending");

  // The second round stands for a repeated send. The cloud must gain the 6 screws once: 15 + 6 =
  // 21.
  for (const _attempt of [1, 2]) {
    expect(await send(first)).toEqual({ summary: { productId: "kit", componentGroupCount: 1 } });
  }
  expect(await cloud((store) => store.get("inventory", "parts"))).toMatchObject(holding(21));
  // The device keeps its own 24 + 2 = 26 and stays pending, because the second intake hasn't
  // reached the cloud. Taking over the cloud's 21 now would hide it.
  expect(await readDevice()).toMatchObject({ ...holding(26), localFirst: { status: "pending" } });
  // The handler doesn't do this itself, and the second intake is held back until the first counts
  // as synced.
  await setOutboxOperationStatus(first.clientMutationId, "synced");
  await send(second);
  // With nothing left to wait for, the device takes the cloud's 21 + 2 = 23 in place of its 26.
  expect(await readDevice()).toMatchObject({ ...holding(23), localFirst: { status: "synced" } });
});

test("an intake for components that were deleted meanwhile ends with a person, and isn't sent for ever", async () => {
  await putLocalDbRecord("inventory", parts);
  // The group still exists in the cloud, but the screw that the intake adds to is gone.
  await cloud((store) => store.set("inventory", "parts", { ...parts, componentItems: [{ id: "nail", stock: 4 }] }));
  const refusal = { conflict: true, error: "inventory-product-outdated" };
  expect(await send(await receive(3, parts))).toMatchObject(refusal);
  // The device takes over the cloud's components, so the refused screws don't linger in its stock.
  expect(await readDevice()).toMatchObject({ componentItems: [{ id: "nail", stock: 4 }] });

  await putLocalDbRecord("inventory", parts);
  await cloud((store) => store.delete("inventory", "parts"));
  expect(await send(await receive(3, parts))).toMatchObject(refusal);
  // There is no cloud copy to take over this time, so the device's record stays and is marked as a
  // conflict.
  expect(await readDevice()).toMatchObject({ localFirst: { status: "conflict" } });
});

test("an intake that names no components is neither kept nor sent", async () => {
  const before = await listOutboxOperations();
  const empty = { product: kit, variantId: "", quantity: 1, updates: [] };
  await expect(queueComponentStockIntake(empty)).rejects.toThrow("component-stock-intake-payload-invalid");
  expect(await listOutboxOperations()).toEqual(before);
  // Names a group and a component, but every delta is 0. The operation is built directly, without
  // the queue's own check, to show that the handler refuses such a payload too.
  const updates = [{ groupId: "parts", stockDelta: 0, componentItemDeltas: [{ componentId: "screw", delta: 0 }] }];
  const payload = { kind: "component-stock-intake", productId: "kit", updates };
  const change = { storeId: "s1", entityType: "product", operationType: "update", entityId: "kit" } as const;
  const refusal = { conflict: true, error: "component-stock-intake-payload-invalid" };
  expect(await send(createOutboxOperation({ ...change, payload }))).toMatchObject(refusal);
});
