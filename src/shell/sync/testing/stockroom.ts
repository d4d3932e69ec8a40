import { listStockLotEntries } from "../../../goods/stock/stockLotBreakdown";
import { deleteStockLot, editStockLot } from "../../../goods/stock/stockLotEdits";
import { openAddStockForm } from "../../../inventory/stock/intake/addStockForm";
import { submitAddStock } from "../../../inventory/stock/intake/submitAddStock";
import { createStockSaver } from "../../../inventory/stock/saveStockChange";
import { queueComponentStockIntake, queueInventoryProductSync } from "../../actions/inventory";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import type { Unit } from "./counter";

/** Goods that come in on any device, through the rules of the window for them. It works without a connection too. */

/** What the person reads, and the way back that it offers. */
interface Notice {
  text: string;
  takeBack?: () => unknown;
}

let lastNotice: Notice = { text: "" };

const stockroom = {
  canEdit: true,
  queueInventoryProductSync,
  queueComponentStockIntake,
  profileId: "alma",
  profileName: "Alma",
  askToOpen() {},
  showNotification(text: string, _type?: string, action?: { onClick: () => unknown }) {
    lastNotice = { text, takeBack: action?.onClick };
  },
};

const openStockroom = () => {
  const { inventory } = useCollections.getState();
  return { ...stockroom, inventory, storeId: useSession.getState().activeStoreId };
};

const saveStockChange = createStockSaver(openStockroom);

/** Without a price they are a restaurant's portions. Gives what the person hears. */
export async function receiveGoods(
  { productId, variantId = "", code = "" }: Unit,
  quantity: number,
  price: number | undefined,
  cost = 1000,
): Promise<string> {
  const shell = { ...openStockroom(), saveStockChange, restaurantMode: price === undefined };
  const product = shell.inventory.find(({ id }) => id === productId);
  if (!product) return "it isn't on the list here";
  const lot = { priceMode: "change", nextCost: String(cost), nextPrice: String(price), code } as const;
  const form = { ...openAddStockForm(product), variantId, quantity: String(quantity), acceptsUncodedStock: true };
  await submitAddStock(product, price === undefined ? form : { ...form, ...lot }, shell);
  return lastNotice.text;
}

/** Takes back what has just come in. */
export async function takeBackGoods(): Promise<string> {
  const { takeBack } = lastNotice;
  if (!takeBack) return "nothing has just come in";
  lastNotice = { text: "" };
  await takeBack();
  return lastNotice.text;
}

/** Corrects the lot that came in last of those that aren't sold out, or deletes it. False where there is none. */
export async function changeLastLot(
  { productId, variantId = "" }: Unit,
  change: { more: number; cost: number; price: number } | "delete",
): Promise<boolean> {
  const product = openStockroom().inventory.find(({ id }) => id === productId);
  const lots = product ? listStockLotEntries(product) : [];
  const last = lots.findLast((lot) => lot.variantId === variantId && lot.remaining > 0);
  if (!product || !last || last.legacy) return false;
  await saveStockChange(product, (current) =>
    change === "delete"
      ? deleteStockLot(current, last)
      : editStockLot(current, last, { ...change, quantity: last.quantity + change.more }),
  );
  return true;
}
