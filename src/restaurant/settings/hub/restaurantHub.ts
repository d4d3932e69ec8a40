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
  /** As they are stored, with what was changed here. */
  restaurant: Fields;
  /**
   * Changes members in the form, which a person saves as a whole. Each takes the place of the earlier one. What comes later than a
   * person's tap is laid over the settings as they are by then. Does nothing once another restaurant is open.
   */
  updateRestaurant: (patch: object | ((present: Fields) => object)) => void;
  capabilities: RestaurantCapabilities;
  account: RestaurantAccount;
  /** As its guests know it. */
  storeName: string;
  /** Of the menu that guests can open; empty until one is published. */
  catalogId: string;
  server: ServerCheck;
  tables: TableList;
  tableActions: TableActions;
  /** Asks for a new one. */
  createTable: () => void;
  /** On a poster, to be printed. */
  showTableCode: (table: AdministeredTable) => void;
  /** Whichever area it belongs to. */
  openTask: (task: string) => void;
  /** Those that guests see. */
  categories: readonly CatalogCategory[];
  products: readonly InventoryProduct[];
  markDish: MarkDish;
  showNotification: ShowNotification;
}

/** What each task gets. */
export interface RestaurantTaskProps {
  hub: RestaurantHub;
}
