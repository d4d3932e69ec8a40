import { type CSSProperties, useEffect, useEffectEvent, useState } from "react";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { type CatalogContact, getPrimaryWhatsAppUrl } from "../../storeContacts";
import { CatalogOrderLookup } from "./OrderLookup";
import { RememberedOrdersDialog } from "./RememberedOrdersDialog";
import type { TrackedOrder } from "./trackedOrder";
import { useTrackedOrders } from "./useTrackedOrders";

export interface OrderTrackingProps {
  catalog: StorefrontCatalog;
  contacts: readonly CatalogContact[];
  restaurantMode: boolean;
  themeStyle: CSSProperties;
  /** The address asks for the page of the buyer's orders. */
  isPageOpen: boolean;
  /** The buyer is at the cart or the payment, or comes back from the gateway: nothing may stand in front of that. */
  isOrdering: boolean;
  onOpenPage: () => void;
  /** Of the page. */
  onClose: () => void;
}

/** The buyer's orders: a reminder of those under way when they come back, and the page that shows all. */
export default function OrderTrackingWindows(props: OrderTrackingProps) {
  const { catalog, contacts, restaurantMode, themeStyle, isPageOpen, isOrdering, onOpenPage, onClose } = props;
  const { orders, isLoading, error, loadRemembered, search, returnToGateway } = useTrackedOrders(catalog.id);
  const [chosen, setChosen] = useState<TrackedOrder | null>(null);
  const [isReminding, setIsReminding] = useState(false);
  const underWay = orders.filter(({ terminal }) => !terminal);

  const showReminder = useEffectEvent((remembered: readonly TrackedOrder[]) => {
    setIsReminding(!isOrdering && remembered.some(({ terminal }) => !terminal));
  });
  const remind = useEffectEvent(async () => {
    if (!isPageOpen && !isOrdering) showReminder(await loadRemembered());
  });
  useEffect(() => void remind(), []);
  // Each time as it is by then: an order may have been added meanwhile.
  const refresh = useEffectEvent(() => void loadRemembered());
  useEffect(() => {
    if (isPageOpen) refresh();
    else setChosen(null);
  }, [isPageOpen]);

  const openPage = (order: TrackedOrder | null) => {
    setChosen(order);
    setIsReminding(false);
    onOpenPage();
  };
  if (isPageOpen) {
    return (
      <CatalogOrderLookup
        storeName={catalog.storeName}
        orders={orders}
        restaurantMode={restaurantMode}
        error={error}
        loading={isLoading}
        initialOrder={chosen}
        whatsappBase={getPrimaryWhatsAppUrl(catalog)}
        contactPhones={contacts}
        onBack={onClose}
        onRefresh={() => void loadRemembered()}
        onSearch={(query) => void search(query)}
        onReturnToGateway={(order) => void returnToGateway(order)}
      />
    );
  }
  if (!isReminding || underWay.length === 0) return null;
  return (
    <RememberedOrdersDialog
      orders={underWay}
      restaurantMode={restaurantMode}
      themeStyle={themeStyle}
      onClose={() => setIsReminding(false)}
      onOpenOrder={openPage}
      onOpenTrackingPage={() => openPage(null)}
    />
  );
}
