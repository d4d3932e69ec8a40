import { describeClosedHours } from "../../../restaurant/settings/orderingHours";
import { useMinute } from "../../../ui/useMinute";
import type { OpenMenu } from "./loadMenuContext";

export interface KitchenStatusProps {
  menu: OpenMenu;
  className?: string;
}

/**
 * Tells guests before they choose whether the kitchen is open, busy or paused. The cloud's answer comes when they
 * already see the dishes, so this lies over the screen's lower edge and moves nothing. At the end of the page it takes
 * its own place.
 */
export default function KitchenStatus({ menu, className = "" }: KitchenStatusProps) {
  const { onlineOrdering, deliveryPricing } = menu.settings;
  const { status, pauseMessage, promisedPrepMinutes, scheduledOrderingEnabled } = onlineOrdering;
  const closedNow = describeClosedHours(menu.orderingHours, { now: useMinute() });
  // Guests at a table are already inside, so the restaurant is open.
  const isClosed = menu.isDeliveryMenu && closedNow !== "" && status !== "paused";
  const takesOrdersForLater = scheduledOrderingEnabled && deliveryPricing.enabled && menu.orderingEnabled;
  if (status === "open" && !isClosed) return null;
  return (
    <section
      role="status"
      className={`sticky bottom-[calc(0.75rem+env(safe-area-inset-bottom))] z-20 rounded-card border border-line bg-warn-ground px-4 py-3 text-warn ${className}`}
    >
      {isClosed ? (
        <>
          <p className="font-semibold">{closedNow}</p>
          {takesOrdersForLater && <p>Puedes programar tu pedido desde ahora.</p>}
        </>
      ) : (
        <>
          <p className="font-semibold">{status === "paused" ? "Pedidos en línea pausados" : "Alta demanda"}</p>
          <p>{status === "paused" ? pauseMessage : `La preparación estimada es de ${promisedPrepMinutes} minutos.`}</p>
        </>
      )}
    </section>
  );
}
