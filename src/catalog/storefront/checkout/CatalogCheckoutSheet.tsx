import { buyersClient } from "../../../core/backend/buyersClient";
import { launchCatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { CheckoutDialog } from "./CheckoutDialog";
import type { CatalogCheckoutSheetProps } from "./checkoutSheetProps";

const SERVICES = { client: buyersClient, launch: launchCatalogCheckout };

/** Where a buyer chooses how to get an order and how to pay it, and then reads what to do. */
export default function CatalogCheckoutSheet(props: CatalogCheckoutSheetProps) {
  return <CheckoutDialog {...props} services={SERVICES} />;
}
