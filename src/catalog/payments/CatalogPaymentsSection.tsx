/*
 * Adapts what a settings section receives to the props of the payments panel, and adds the cloud
 * client, the owner's uid and the store's id. It keeps no state of its own.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { catalogClient } from "../../core/backend/backendClients";
import { getShippingOrigin } from "../../shipping/quotes/shippingOrigin";
import type { WarehouseValues } from "../../shipping/settings/shippingSettings";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { CatalogPaymentsAdminPanel } from "./CatalogPaymentsAdminPanel";

/** The section for payments within the store's settings. */
export default function CatalogPaymentsSection(props: SettingsSectionProps<WarehouseValues>) {
  // For hasWarehouse, values are laid over the store, so where both have a field, the one in
  // values decides.
  const { store, values, isOpen, payments, ...settings } = props;
  return (
    <CatalogPaymentsAdminPanel
      {...settings}
      {...payments}
      active={isOpen}
      client={catalogClient}
      ownerUid={getAccountDataOwner()}
      storeId={store.id}
      hasWarehouse={getShippingOrigin({ ...store, ...values }).code !== ""}
    />
  );
}
