import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../../ui/feedback/notification";

interface OrderHeadingProps {
  order: StoreRow;
  separator?: string;
  showNotification: ShowNotification;
}

/** The order that a dialog changes, and its customer. */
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
