/*
 * Ties the export panel to the shell: the account's data owner, the active store and the selected
 * profile become the context that the panel sends with its requests, with an empty profile id when
 * no profile is selected.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { restaurantClient } from "../../core/backend/backendClients";
import type { FinancePanel } from "../panel/financePanel";
import { RestaurantAccountingExportPanel } from "./RestaurantAccountingExportPanel";

/** Offers the file for a restaurant's accountant, which the cloud prepares. */
export default function RestaurantAccounting({ panel: { shell } }: { panel: FinancePanel }) {
  const { activeStoreId, selectedProfile } = shell.settings;
  return (
    <RestaurantAccountingExportPanel
      enabled
      client={restaurantClient}
      callableContext={{
        ownerUid: getAccountDataOwner(),
        storeId: activeStoreId,
        profileId: selectedProfile?.id ?? "",
      }}
      showNotification={shell.actions.showNotification}
    />
  );
}
