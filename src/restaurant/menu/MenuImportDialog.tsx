/*
 * Sets up the shared import window for a restaurant's menu. It passes in the store, its categories
 * and its present dishes, and gives the prepared drafts to `handOverMenuDrafts` instead of saving
 * them itself.
 */
import { OwnStoreImport } from "../../inventory/import/OwnStoreImport";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { handOverMenuDrafts } from "./menuDrafts";
import { listMenuItems } from "./menuItems";

interface MenuImportProps extends RestaurantTaskProps {
  onClose: () => void;
}

/** Reads a menu that is written down already. Each dish is completed in the inventory's own form. */
export default function MenuImportDialog({ hub, onClose }: MenuImportProps) {
  // `inventory` gets just the menu items, so the hub's other products stay out of this import.
  return (
    <OwnStoreImport
      restaurantMode
      title="Importar menú"
      introTitle="Quorvi identifica platos, precios, descripciones y opciones."
      introDescription="Importa desde una web, PDF o foto. Cada plato o bebida se abrirá en su formulario de menú y nada se guardará sin tu revisión."
      reviewDestination="la configuración del plato o bebida"
      storeId={hub.account.storeId}
      catalogCategories={hub.categories}
      inventory={listMenuItems(hub.products)}
      onPrepareDrafts={handOverMenuDrafts}
      showNotification={hub.showNotification}
      onClose={onClose}
    />
  );
}
