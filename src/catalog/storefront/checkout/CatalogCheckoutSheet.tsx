import { buyersClient } from "../../../core/backend/buyersClient";
import { launchCatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { CheckoutDialog } from "./CheckoutDialog";
import type { CatalogCheckoutSheetProps } from "./checkoutSheetProps";

const SERVICES = { client: buyersClient, launch: launchCatalogCheckout };

/** The window in which a buyer chooses the delivery and the payment, and then reads what to do. */
export default function CatalogCheckoutSheet(props: CatalogCheckoutSheetProps) {
  return <CheckoutDialog {...props} services={SERVICES} />;
}
