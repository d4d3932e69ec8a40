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

/** What the windows of an order know of the page. */
export interface OrderWindowsProps {
  catalog: StorefrontCatalog;
  modes: CatalogModes;
  ordering: OrderingModes;
  cart: BuyerCartState;
  view: CatalogRouteState;
  /** Open over the form, or after a gateway. */
  checkout: EntryDetails["checkout"];
  navigation: CatalogNavigation;
  steps: CatalogSteps;
  /** By which campaigns are read. */
  now: number;
  themeStyle: CSSProperties;
  tell: TellBuyer;
  /** What was told has been read, or is over. */
  dismiss: () => void;
  /** The store has less of something than its catalog says. */
  learnLack: (lack: GoodsLack) => void;
  onClose: () => void;
  /** An online store draws these in its own style. */
  CartWindow?: ComponentType<CartDialogProps>;
  BuyerFormWindow?: ComponentType<BuyerFormDialogProps>;
}
