import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OrderRecord, PosOutboxPayload } from "../../sales/records/saleRecords";
import type { CloudChangeShell } from "../commit/cloudChangeShell";
import type { PosFollowUpStep } from "./postSaleSteps";

/** Steps that tell the store's other people of a sale: what runs out by it, and what there is to do for its order. */
export function listTeamNoticeSteps(
  actions: CloudChangeShell["actions"],
  { order, inventoryPlan }: Pick<PosOutboxPayload, "order" | "inventoryPlan">,
  action: "created" | "updated",
): PosFollowUpStep[] {
  return [
    {
      label: "inventory-threshold-notification",
      task: () => actions.onInventoryThresholdNotification(inventoryPlan, "pos"),
    },
    ...(order ? listOrderSteps(actions, order, action) : []),
  ];
}

function listOrderSteps(
  actions: CloudChangeShell["actions"],
  { id: orderId, storeId, status, updatedAt, customOrder }: OrderRecord,
  action: "created" | "updated",
): PosFollowUpStep[] {
  const event = action === "created" ? "created" : "status_changed";
  // Changed twice, it may stand where it stood.
  const name = (kind: string) =>
    action === "created" ? undefined : [`${kind}_updated`, storeId, orderId, updatedAt].join(":");
  const { enabled, statusId } = toFields(customOrder);
  return [
    {
      label: "order-notification",
      task: () =>
        actions.onOrderNotification({ eventType: `order_${event}`, orderId, status, dedupeKey: name("order") }),
    },
    {
      label: "custom-order-notification",
      task:
        enabled === true
          ? () =>
              actions.onCustomOrderNotification({
                eventType: `custom_order_${event}`,
                orderId,
                status: firstText(statusId, status),
                dedupeKey: name("custom_order"),
              })
          : null,
    },
  ];
}
