import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import { usePosShell } from "../state/PosSaleProvider";

/**
 * The number by which store and buyer know the order. Answers to the form have none, and their id would tell nobody
 * anything.
 */
export function OrderNumber({ order, as }: { order: StoreRow; as?: "p" }) {
  const showNotification = usePosShell(({ actions }) => actions.showNotification);
  const value = firstText(order.orderNumber, isPublicFormRecord(order) ? "" : order.id);
  if (!value) return null;
  return (
    <CopyableOrderNumber
      as={as}
      value={value}
      showNotification={showNotification}
      className="tabular-nums wrap-anywhere"
    />
  );
}
