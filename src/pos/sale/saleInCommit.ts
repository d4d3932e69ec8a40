import type { CustomerRecord } from "../../customers/customerRecord";
import { noteBackorders } from "../../goods/stock/inventoryPlan";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { applyLotCostsToLines } from "../../goods/stock/stockLotConsumption";
import type { CartLine } from "../../sales/records/cartLine";
import { normalizeSaleItems, type SaleItem } from "../../sales/records/saleItems";
import type { PaymentRouting } from "../../sales/records/saleRecords";
import { distributeShippingProductDiscount } from "../../shipping/productDiscount";
import { getPaymentRouting } from "../payment/paymentRouting";
import { getSaleCustomer, holdsMadeToOrder } from "./posDerived";
import type { PosSaleState } from "./posSaleState";
import type { PosData, PosShell } from "./posShell";
import type { PosTotals } from "./posTotals";
import { getPosTotals } from "./posTotals";

/** The sale as it is when somebody charges it. Whatever is recorded of it comes from here. */
export interface SaleInCommit {
  sale: PosSaleState;
  shell: PosShell;
  totals: PosTotals;
  /** Null if a name was typed and nobody was chosen for it. */
  customer: CustomerRecord | null;
  routing: PaymentRouting | undefined;
  /**
   * The recorded lines, with the cost of the stock that they take, and reduced by what the shop pays for the shipping.
   */
  readonly items: SaleItem[];
  /** The lines that take stock. */
  readonly itemsToSell: SaleItem[];
  /** Something in it is made to order. */
  isMadeToOrder: boolean;
}

/** The sale at the moment of its commit. Units of an earlier sale that is being changed keep their cost. */
export function readSaleInCommit(
  sale: PosSaleState,
  shell: PosShell,
  itemsToRestore: readonly SaleItem[] = [],
): SaleInCommit {
  const { activeInventory, activeCustomers } = shell.data;
  const { restaurantMode } = shell.settings;
  const totals = getPosTotals(sale, shell);
  let readItems: SaleItem[] | undefined;
  /** The longest part of a sale: the device reads its stock meanwhile, so it begins when somebody asks. */
  const getItems = () => {
    readItems ??= listSaleItems(sale.cart, activeInventory, itemsToRestore);
    return readItems;
  };
  return {
    sale,
    shell,
    totals,
    customer: getSaleCustomer(sale, activeCustomers),
    routing: getPaymentRouting(sale, shell),
    get items() {
      return distributeShippingProductDiscount(getItems(), totals.shippingCharge.productDiscountAmount);
    },
    get itemsToSell() {
      return listItemsToSell(getItems(), restaurantMode);
    },
    isMadeToOrder: holdsMadeToOrder(sale.cart, shell.settings),
  };
}

/** The cart's lines as records keep them, with the stock that they take and what it cost. */
export function listSaleItems(
  cart: readonly CartLine[],
  activeInventory: PosData["activeInventory"],
  itemsToRestore?: readonly SaleItem[],
): SaleItem[] {
  // The stock may have changed since the product came into the cart.
  const items = noteBackorders(cart, { activeInventory, itemsToRestore });
  return normalizeSaleItems(applyLotCostsToLines({ items, activeInventory, itemsToRestore }));
}

/** The lines that take stock. */
export function listItemsToSell(items: readonly SaleItem[], restaurantMode: boolean): SaleItem[] {
  const itemsToSell = items.filter((item) => !isManualCartItem(item));
  return restaurantMode ? itemsToSell.map(prepareToOrder) : itemsToSell;
}

/** A kitchen cooks what is ordered: only its supplies can run out. */
function prepareToOrder(item: SaleItem): SaleItem {
  return item.restaurantSoldOut ? item : { ...item, madeToOrder: true, allowSaleWithoutStock: true };
}
