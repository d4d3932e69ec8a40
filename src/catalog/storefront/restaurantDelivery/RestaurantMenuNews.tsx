/*
 * Renders the notices that accompany an open menu: a warning about hours or demand, the location
 * card, and then either the table's notice or the reservation card. Everything is derived from the
 * loaded menu during rendering, together with the current minute, which decides whether the
 * restaurant is closed. The two warnings exclude each other, because the second one requires that
 * the first doesn't apply.
 */
import type { CSSProperties } from "react";
import { describeClosedHours } from "../../../restaurant/settings/orderingHours";
import { useMinute } from "../../../ui/useMinute";
import { RestaurantPublicReservationCard } from "../restaurantReservation/RestaurantPublicReservationCard";
import type { OpenMenu } from "./loadMenuContext";
import { RestaurantLocationCard } from "./RestaurantLocationCard";

export interface RestaurantNewsProps {
  menu: OpenMenu;
  catalogId: string;
  themeStyle: CSSProperties;
}

/** What guests should know before they choose: whether the kitchen keeps up, and where the restaurant is. */
export default function RestaurantMenuNews({ menu, catalogId, themeStyle }: RestaurantNewsProps) {
  const { onlineOrdering, deliveryPricing } = menu.settings;
  const { status, pauseMessage, promisedPrepMinutes, scheduledOrderingEnabled } = onlineOrdering;
  const closedNow = describeClosedHours(menu.orderingHours, { now: useMinute() });
  // Who sits at a table has found the door open.
  const isClosed = menu.isDeliveryMenu && closedNow !== "" && status !== "paused";
  // Inviting guests to schedule needs all three conditions. If one is missing, the closed notice
  // shows only the text about the hours.
  const takesOrdersForLater = scheduledOrderingEnabled && deliveryPricing.enabled && menu.orderingEnabled;
  // A pause outranks closed hours: isClosed is false for a paused kitchen, so its guests read the
  // pause message even at night. Any status other than "open" and "paused" is presented as high
  // demand, with the promised minutes, unless the closed notice already stands there.
  return (
    <>
      {isClosed && (
        <section role="status" className="rounded-card bg-warn-ground px-4 py-3 text-warn">
          <p className="font-semibold">{closedNow}</p>
          {takesOrdersForLater && <p>Puedes programar tu pedido desde ahora.</p>}
        </section>
      )}
      {status !== "open" && !isClosed && (
        <section role="status" className="rounded-card bg-warn-ground px-4 py-3 text-warn">
          <p className="font-semibold">{status === "paused" ? "Pedidos en línea pausados" : "Alta demanda"}</p>
          <p>{status === "paused" ? pauseMessage : `La preparación estimada es de ${promisedPrepMinutes} minutos.`}</p>
        </section>
      )}
      <RestaurantLocationCard location={menu.settings.location} />
      {menu.isTableMenu ? (
        <TableNews menu={menu} />
      ) : (
        <RestaurantPublicReservationCard
          catalogId={catalogId}
          guestFlow={menu.settings.guestFlow}
          themeStyle={themeStyle}
        />
      )}
    </>
  );
}

const NO_ACCESS =
  "Este enlace no tiene un acceso de mesa válido. Puedes explorar el menú, pero debes escanear de nuevo el QR para crear el pedido.";

function TableNews({ menu }: { menu: OpenMenu }) {
  const { tableLabel, invalidTableAccess, orderingRequested } = menu;
  // This text gives way to NO_ACCESS when the table's access is invalid, so such a guest isn't
  // told that an order will be created.
  const road = orderingRequested
    ? "Cada comensal ve solo su propia elección. La orden de la mesa se crea una sola vez cuando todos hayan finalizado."
    : "Elige lo que se te antoje y pídeselo a tu mesero.";
  return (
    <section className={`rounded-card px-4 py-3 ${invalidTableAccess ? "bg-warn-ground text-warn" : "bg-surface-2"}`}>
      <p className="font-semibold text-title">{tableLabel}</p>
      <p>{invalidTableAccess ? NO_ACCESS : road}</p>
    </section>
  );
}
