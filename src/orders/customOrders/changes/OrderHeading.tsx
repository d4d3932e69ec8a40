import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import type { PosActions } from "../../../pos/sale/posShell";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";

interface OrderHeadingProps {
  order: StoreRow;
  separator?: string;
  showNotification: PosActions["showNotification"];
}

/** Which order a dialog changes, and whose it is. */
export function OrderHeading({ order, separator = " · ", showNotification }: OrderHeadingProps) {
  return (
    <p className="wrap-anywhere text-muted">
      <CopyableOrderNumber
        value={firstText(order.orderNumber, order.id)}
        showNotification={showNotification}
        className="tabular-nums"
      />
      {separator}
      {getOrderCustomerName(order) || "Cliente"}
    </p>
  );
}
