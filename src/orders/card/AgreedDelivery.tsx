import type { Fields } from "../../core/rules/cloudValues";
import { createDateStyle } from "../../core/rules/dateTexts";
import { readOrderAgreement } from "../../sales/records/orderAgreement";
import { getOrderDeliveryState } from "../../sales/records/orderLabels";
import { parseIsoDateAtNoon } from "../../ui/controls/calendarDates";

const dayStyle = createDateStyle({ weekday: "long", day: "numeric", month: "long" });

/** Until when an order is to be handed over, and where the store's own courier brings it. */
export function AgreedDelivery({ order }: { order: Fields }) {
  if (!["pending", "shipped"].includes(getOrderDeliveryState(order))) return null;
  const { dueDate, deliveryAddress } = readOrderAgreement(order);
  const day = parseIsoDateAtNoon(dueDate);
  const agreed = [day && dayStyle.format(day), deliveryAddress].filter(Boolean).join(" · ");
  return agreed && <p className="wrap-anywhere font-medium text-small">Entregar: {agreed}</p>;
}
