import type { ComponentType, CSSProperties } from "react";
import type { CatalogModes } from "../../catalogModes";
import type { CatalogRouteState } from "../../catalogRouteState";
import type { OrderingModes } from "../../orderingModes";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import type { CatalogNavigation, EntryDetails } from "../catalogNavigation";
import type { GoodsLack } from "../checkout/checkoutRecords";
import type { TellBuyer } from "../useBuyerNotice";
import type { CatalogSteps } from "../useCatalogSteps";
import type { BuyerFormDialogProps } from "./BuyerFormDialog";
import type { CartDialogProps } from "./CartDialog";
import type { BuyerCartState } from "./useBuyerCart";

/** What the page passes to the windows of an order. */
export interface OrderWindowsProps {
  catalog: StorefrontCatalog;
  modes: CatalogModes;
  ordering: OrderingModes;
  cart: BuyerCartState;
  view: CatalogRouteState;
  /** Set while the payment is open, over the form or after the return from a gateway. */
  checkout: EntryDetails["checkout"];
  navigation: CatalogNavigation;
  steps: CatalogSteps;
  /** The time by which campaigns are evaluated. */
  now: number;
  themeStyle: CSSProperties;
  tell: TellBuyer;
  /** Closes the notice, which the buyer has read or which no longer applies. */
  dismiss: () => void;
  /** Reports that the store has less of a product than its catalog says. */
  learnLack: (lack: GoodsLack) => void;
  /** Loads the catalog again, because the store has changed it since. */
  reload: () => void;
  onClose: () => void;
  /** The windows that an online store draws in its own style. */
  CartWindow?: ComponentType<CartDialogProps>;
  BuyerFormWindow?: ComponentType<BuyerFormDialogProps>;
}
