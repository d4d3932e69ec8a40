import { type CSSProperties, useEffect, useEffectEvent, useState } from "react";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { type CatalogContact, getPrimaryWhatsAppUrl, getStoreSocialLinks } from "../../storeContacts";
import { CatalogOrderLookup } from "./OrderLookup";
import { ORDER_ADDED_EVENT } from "./orderReferences";
import { RememberedOrdersDialog } from "./RememberedOrdersDialog";
import { keepToldCancellations, listUntoldCancellations } from "./toldCancellations";
import type { TrackedOrder } from "./trackedOrder";
import { useTrackedOrders } from "./useTrackedOrders";

export interface OrderTrackingProps {
  catalog: StorefrontCatalog;
  contacts: readonly CatalogContact[];
  restaurantMode: boolean;
  themeStyle: CSSProperties;
  /** True when the address names the page with the buyer's orders. */
  isPageOpen: boolean;
  /** True while the buyer is at the cart or the payment, or comes back from a gateway. No reminder may cover those. */
  isOrdering: boolean;
  onOpenPage: () => void;
  /** Closes the page. */
  onClose: () => void;
}

interface OrderTrackingWindowsProps extends OrderTrackingProps {
  /** True when the buyer had already ordered before this visit. */
  isReturning: boolean;
}

/** Shows the buyer's orders: a reminder of open ones when they come back, and the page that lists all. */
export default function OrderTrackingWindows({ isReturning, ...props }: OrderTrackingWindowsProps) {
  const { catalog, contacts, restaurantMode, themeStyle, isPageOpen, isOrdering, onOpenPage, onClose } = props;
  const { orders, isLoading, error, loadRemembered, search, returnToGateway } = useTrackedOrders(catalog.id);
  const [chosen, setChosen] = useState<TrackedOrder | null>(null);
  const [isReminding, setIsReminding] = useState(false);
  const underWay = orders.filter(({ terminal }) => !terminal);

  const showReminder = useEffectEvent((remembered: readonly TrackedOrder[]) => {
    const isUnderWay = remembered.some(({ terminal }) => !terminal);
    setIsReminding(!isOrdering && (isUnderWay || listUntoldCancellations(catalog.id, remembered).length > 0));
  });
  // The orders are also loaded while the buyer is ordering, so that they are known if the network is lost.
  const load = useEffectEvent(async () => {
    if (isPageOpen) return;
    const isWelcome = isReturning && !isOrdering;
    const remembered = await loadRemembered();
    if (isWelcome) showReminder(remembered);
  });
  useEffect(() => {
    void load();
    const loadAgain = () => void load();
    window.addEventListener(ORDER_ADDED_EVENT, loadAgain);
    return () => window.removeEventListener(ORDER_ADDED_EVENT, loadAgain);
  }, []);
  // This is an effect event, so that it reads the present state: an order may have been added meanwhile.
  const refresh = useEffectEvent(() => void loadRemembered());
  useEffect(() => {
    if (isPageOpen) refresh();
    else setChosen(null);
  }, [isPageOpen]);

  const closeReminder = () => {
    keepToldCancellations(catalog.id, orders);
    setIsReminding(false);
  };
  const openPage = (order: TrackedOrder | null) => {
    setChosen(order);
    closeReminder();
    onOpenPage();
  };
  if (isPageOpen) {
    return (
      <CatalogOrderLookup
        storeName={catalog.storeName}
        orders={orders}
        restaurantMode={restaurantMode}
        themeStyle={themeStyle}
        error={error}
        loading={isLoading}
        initialOrder={chosen}
        whatsappBase={getPrimaryWhatsAppUrl(catalog)}
        contactPhones={contacts}
        socialLinks={getStoreSocialLinks(catalog)}
        onBack={onClose}
        onRefresh={() => void loadRemembered()}
        onSearch={(query) => void search(query)}
        onReturnToGateway={(order) => void returnToGateway(order)}
      />
    );
  }
  if (!isReminding) return null;
  const cancelled = listUntoldCancellations(catalog.id, orders);
  if (underWay.length + cancelled.length === 0) return null;
  return (
    <RememberedOrdersDialog
      orders={underWay}
      cancelled={cancelled}
      restaurantMode={restaurantMode}
      themeStyle={themeStyle}
      onClose={closeReminder}
      onOpenOrder={openPage}
      onOpenTrackingPage={() => openPage(null)}
    />
  );
}
