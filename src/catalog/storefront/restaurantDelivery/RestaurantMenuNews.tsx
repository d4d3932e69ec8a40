import type { RestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { RestaurantLocationCard } from "./RestaurantLocationCard";

/** What guests should know before they choose: whether the kitchen keeps up, and where the restaurant is. */
export default function RestaurantMenuNews({ menu }: { menu: RestaurantMenuContext }) {
  const { status, pauseMessage, promisedPrepMinutes } = menu.settings.onlineOrdering;
  return (
    <>
      {status !== "open" && (
        <section role="status" className="rounded-card bg-warn-ground px-4 py-3 text-warn">
          <p className="font-semibold">{status === "paused" ? "Pedidos en línea pausados" : "Alta demanda"}</p>
          <p>{status === "paused" ? pauseMessage : `La preparación estimada es de ${promisedPrepMinutes} minutos.`}</p>
        </section>
      )}
      <RestaurantLocationCard location={menu.settings.location} />
    </>
  );
}
