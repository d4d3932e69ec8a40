import { buildPublicCatalogId } from "../../core/rules/codes";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { hasPublicCatalog } from "../../core/rules/storeStatus";
import { RestaurantManagementSection } from "../../restaurant/settings/hub/RestaurantManagementSection";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { StoreSettingsForm } from "./storeSettingsForm";

const TableQrPoster = lazyWindow(() => import("../../catalog/qrPoster/TableQrPoster"));

/** Edits how the restaurant works. */
export default function RestaurantSettingsSection(props: SettingsSectionProps<StoreSettingsForm>) {
  const { store, goods, showNotification, onSectionSelect } = props;
  const { ownerUid, profileId } = props.shipping;
  const isSaved = isRestaurantModeEnabled(store);
  return (
    <RestaurantManagementSection
      values={props.values}
      change={props.change}
      showNotification={showNotification}
      account={{ ownerUid, storeId: store.id, profileId }}
      isSaved={isSaved}
      catalogId={isSaved && hasPublicCatalog(store) ? buildPublicCatalogId(ownerUid, store.id, store.name) : ""}
      products={goods.products}
      markDish={goods.onSoldOutChange}
      // The settings only switch the menu on. It is published on the page of the catalog, so that opens once the menu
      // is on.
      onOpenMenuSettings={() => (store.catalogEnabled === true ? props.onOpenCatalog() : onSectionSelect("catalogo"))}
      renderTableCode={(table, onClose) => (
        <TableQrPoster store={store} table={table} showNotification={showNotification} onClose={onClose} />
      )}
    />
  );
}
