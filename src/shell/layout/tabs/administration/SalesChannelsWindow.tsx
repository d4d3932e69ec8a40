import { AdminWindow } from "../../../../admin/AdminWindow";
import type { SalesChannelsWindowProps } from "../../../../admin/adminSections";
import { getAccountDataOwner } from "../../../../core/backend/accountDataOwner";
import { mercadoLibreClient } from "../../../../core/backend/backendClients";
import { isDeveloperEmail } from "../../../../core/rules/profiles";
import { isColombiaStore } from "../../../../core/rules/storeCountry";
import { isGoogleMerchantFeedEnabled, mercadoLibreChannelEnabled } from "../../../../core/settings/featureFlags";
import { SalesChannelsPanel } from "../../../../integrations/channels/SalesChannelsPanel";
import { findOpenChannel, listSalesChannels } from "../../../../integrations/channels/salesChannels";
import MercadoLibreChannelPanel from "../../../../integrations/mercadoLibre/MercadoLibreChannelPanel";
import { useWholeList } from "../../../loading/wholeLists";
import { setConfirmDialog, showNotification } from "../../../services/notices";
import { useCollections } from "../../../state/collections";
import { useOpenStore } from "../../../state/openStore";
import { useSession } from "../../../state/session";
import { getStoreProducts } from "../../../state/storeProducts";
import { getStoreSales } from "../../../state/storeRecords";

export default function SalesChannelsWindow(props: SalesChannelsWindowProps) {
  const { channelId, onChannelChange, onOpenFeedSettings, onClose } = props;
  const { store, flags } = useOpenStore();
  const storeId = store?.id ?? "";
  const isDeveloper = useSession(({ authUser }) => isDeveloperEmail(authUser?.email));
  const products = useCollections((collections) => getStoreProducts(collections, storeId));
  const areProductsKnown = useWholeList("inventory", storeId) === "whole";
  const sales = useCollections((collections) => getStoreSales(collections.sales, storeId));
  if (!store) return null;
  const channels = listSalesChannels({
    mercadoLibreEnabled: isColombiaStore(store) && (mercadoLibreChannelEnabled || isDeveloper),
    googleFeedAllowed: isGoogleMerchantFeedEnabled,
  });
  const openChannel = findOpenChannel(channels, channelId);
  const openOrExplain = (id: string) => {
    if (id === "google-merchant" && !isGoogleMerchantFeedEnabled) showNotification(GOOGLE_CLOSED, "warning");
    else onChannelChange(id);
  };
  return (
    <AdminWindow id="marketplaces" title={openChannel?.name ?? "Canales de venta"} onClose={onClose}>
      <SalesChannelsPanel
        channels={channels}
        openChannel={openChannel}
        onSelectChannel={openOrExplain}
        onBackToOverview={() => onChannelChange("")}
        onOpenCatalogFeeds={onOpenFeedSettings}
        store={store}
        products={products}
        areProductsKnown={areProductsKnown}
        sales={sales}
        showNotification={showNotification}
        mercadoLibrePanel={
          <MercadoLibreChannelPanel
            key={storeId}
            client={mercadoLibreClient}
            ownerUid={getAccountDataOwner()}
            storeId={storeId}
            inventory={products}
            canManage={flags.canManageSalesChannels}
            showNotification={showNotification}
            setConfirmDialog={setConfirmDialog}
          />
        }
      />
    </AdminWindow>
  );
}

const GOOGLE_CLOSED =
  "Google Merchant permanece cerrado hasta completar la validacion conjunta del frontend y la Function.";
