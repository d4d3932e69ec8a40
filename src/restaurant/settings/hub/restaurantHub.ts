import type { Fields } from "../../../core/rules/cloudValues";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { MarkDish } from "../../menu/dishMarks";
import type { AdministeredTable } from "../../tables/tableRecord";
import type { TableActions } from "../../tables/useTableActions";
import type { RestaurantCapabilities } from "../operatingModel";
import type { ServerCheck } from "./useServerCheck";
import type { RestaurantAccount, TableList } from "./useTableList";

/** What all tasks of a restaurant's settings share. */
export interface RestaurantHub {
  /** The stored settings, with what was changed here. */
  restaurant: Fields;
  /**
   * Changes members in the form, which a person saves as a whole. Each takes the place of the earlier one. What comes later than a
   * person's tap is laid over the settings as they are by then. Does nothing once another restaurant is open.
   */
  updateRestaurant: (patch: object | ((present: Fields) => object)) => void;
  capabilities: RestaurantCapabilities;
  /** Guests can order on the menu and fetch it. */
  offersPickup: boolean;
  /** Like `updateRestaurant`, it changes the form. */
  switchPickup: (isOn: boolean) => void;
  account: RestaurantAccount;
  /** The name by which guests know the restaurant. */
  storeName: string;
  /** The id of the published menu; empty until there is one. */
  catalogId: string;
  server: ServerCheck;
  tables: TableList;
  tableActions: TableActions;
  /** Asks for a new one. */
  createTable: () => void;
  /** Shows a table's code on a poster, to be printed. */
  showTableCode: (table: AdministeredTable) => void;
  /** Whichever area it belongs to. */
  openTask: (task: string) => void;
  /** The categories that guests see. */
  categories: readonly CatalogCategory[];
  products: readonly InventoryProduct[];
  markDish: MarkDish;
  showNotification: ShowNotification;
}

/** What each task gets. */
export interface RestaurantTaskProps {
  hub: RestaurantHub;
}
