import { getPrimaryWhatsAppUrl } from "../storeContacts";
import { CatalogPausedScreen } from "./CatalogClosedScreens";
import { BuyerOrder } from "./cart/BuyerOrder";
import { CatalogServices } from "./services/CatalogServices";
import { type StorePageProps, useStorePage } from "./useStorePage";

/**
 * The page of a store that has closed its catalog for a while. It sells nothing, but buyers still reach their orders, a
 * payment to which they return, and the store's chat.
 */
export function PausedStorePage(props: StorePageProps) {
  const { catalog, navigation, view, contactUrl } = props;
  const ordering = { ...props.ordering, isOrderingEnabled: false, offersCart: false, isAtTable: false };
  const { steps, notice, tell, dismiss, cart } = useStorePage({ ...props, ordering });
  return (
    <>
      <CatalogPausedScreen
        contactUrl={getPrimaryWhatsAppUrl(catalog) && contactUrl}
        onOpenOrderTracking={ordering.isTrackingEnabled ? steps.openOrderTracking : undefined}
      />
      <BuyerOrder
        catalog={catalog}
        modes={props.modes}
        ordering={ordering}
        cart={cart}
        view={view}
        navigation={navigation}
        steps={steps}
        now={props.now}
        themeStyle={props.themeStyle}
        notice={notice}
        tell={tell}
        dismiss={dismiss}
        learnLack={props.learnLack}
        reload={props.reload}
        checkout={props.details.checkout}
      />
      <CatalogServices catalog={catalog} />
    </>
  );
}
