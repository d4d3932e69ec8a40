/*
 * Switches pickup of orders on or off, with wording for a shop or a restaurant.
 */
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CatalogBlockProps } from "./catalogBlock";

export function PickupSection({ values, change, restaurantMode }: CatalogBlockProps) {
  // While the catalog is off, the switch is disabled but still shows the stored choice, which is
  // therefore kept until the catalog is on again.
  return (
    <QuorviSwitch
      label={restaurantMode ? "Permitir pedidos para recoger" : "Permitir recogida en tienda"}
      description={
        restaurantMode
          ? "Permite que el comensal pida en el menú digital y recoja en el restaurante."
          : "Muestra la opción de recoger el pedido en las instalaciones de la tienda."
      }
      checked={values.catalogPickupEnabled}
      disabled={!values.catalogEnabled}
      onChange={({ target }) => change({ catalogPickupEnabled: target.checked })}
      className="rounded-card border border-line bg-surface p-4"
    />
  );
}
