/*
 * Renders the location card and, below it, either the table's notice or the reservation card. With
 * a loaded menu, its settings and table flags count; while the menu is null, the same values are
 * derived from the published catalog. Both sources are brought into one shape first, so the markup
 * hardly depends on which one is in use.
 */
import type { CSSProperties } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { normalizeGuestFlowSettings } from "../../../restaurant/settings/guestFlowSettings";
import { findPromisedService } from "../../orderingModes";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { RestaurantPublicReservationCard } from "../restaurantReservation/RestaurantPublicReservationCard";
import type { OpenMenu } from "./loadMenuContext";
import { RestaurantLocationCard } from "./RestaurantLocationCard";

export interface RestaurantPlaceProps {
  catalog: StorefrontCatalog;
  menu: OpenMenu | null;
  themeStyle: CSSProperties;
}

/**
 * Shows where the restaurant is, and how to get a table. It stands above the dishes, so it appears together with them,
 * from the published data: if it waited for the cloud's answer, the dishes would move while a guest taps them.
 */
export function RestaurantPlace({ catalog, menu, themeStyle }: RestaurantPlaceProps) {
  const published = toFields(catalog.restaurant);
  // The published location can stay raw, because the location card normalizes what it receives.
  // The guest flow is normalized here, before it is handed on.
  const { location, guestFlow } = menu?.settings ?? {
    location: published.location,
    guestFlow: normalizeGuestFlowSettings(published.guestFlow),
  };
  const { tableLabel, takesOrders } = findPromisedService(catalog);
  // Whether a table's access is valid isn't known without the menu, so no warning is shown until
  // then. In that state a table label that isn't empty selects the table's notice; later the
  // menu's own flag decides.
  const table = menu ?? { tableLabel, invalidTableAccess: false, orderingRequested: takesOrders };
  return (
    <>
      <RestaurantLocationCard location={location} />
      {(menu ? menu.isTableMenu : tableLabel !== "") ? (
        <TableNews {...table} />
      ) : (
        <RestaurantPublicReservationCard catalogId={catalog.id} guestFlow={guestFlow} themeStyle={themeStyle} />
      )}
    </>
  );
}

const NO_ACCESS =
  "Este enlace no tiene un acceso de mesa válido. Puedes explorar el menú, pero debes escanear de nuevo el QR para crear el pedido.";

/**
 * Only these three fields are required, so the fallback above can be built without a whole
 * OpenMenu.
 */
type TableMenu = Pick<OpenMenu, "tableLabel" | "invalidTableAccess" | "orderingRequested">;

function TableNews({ tableLabel, invalidTableAccess, orderingRequested }: TableMenu) {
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
