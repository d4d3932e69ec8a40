import type { CodedUnits } from "../../../goods/model/productCodeEntries";
import { buildProductForm } from "../../../inventory/editor/openEditor";
import { blankProductForm, type ProductForm } from "../../../inventory/editor/productForm";
import { buildCreation, buildEdit } from "../../../inventory/editor/saveProduct";
import { queueInventoryProductSync } from "../../actions/inventory";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import type { Unit } from "./counter";

/** The form for products. It works without a connection too. */

function openEditor() {
  const { inventory } = useCollections.getState();
  const { activeStoreId: storeId } = useSession.getState();
  const shop = { restaurantMode: false, madeToOrderSalesEnabled: false, wholesaleSalesEnabled: false };
  return { ...shop, storeId, inventory, catalogCategories: [], suppliers: [] };
}

export async function addProduct(id: string, typed: Partial<ProductForm>): Promise<void> {
  await queueInventoryProductSync(buildCreation({ ...blankProductForm, ...typed }, openEditor(), id));
}

/** Gives the id of the change, or nothing where the product is off the device's list. */
export async function changeProduct(
  id: string,
  type: (form: ProductForm) => Partial<ProductForm>,
): Promise<string | undefined> {
  const store = openEditor();
  const opened = store.inventory.find((product) => product.id === id);
  if (!opened) return undefined;
  const form = buildProductForm(opened, store);
  const change = await queueInventoryProductSync(buildEdit({ ...form, ...type(form) }, opened, store));
  return change.queued ? change.clientMutationId : undefined;
}

/** Raises the stock, with a price for the new units, and a cost where it isn't the same. */
export function editProduct(
  { productId, variantId, code }: Unit,
  units: number,
  price: number,
  cost?: number,
): Promise<string | undefined> {
  const raise = ({ stock, barcodes = [] }: CodedUnits) => ({
    stock: Number(stock) + units,
    barcodes: barcodes.map((entry) =>
      entry.code === code ? { ...entry, quantity: Number(entry.quantity) + units } : entry,
    ),
  });
  return changeProduct(productId, (form) => {
    const variants = form.variants.map((variant) =>
      variant.id === variantId
        ? { ...variant, ...raise(variant), hasDifferentCost: true, price, cost: cost ?? variant.cost }
        : variant,
    );
    const { stock, barcodes } = raise(form);
    return variantId
      ? { variants }
      : { stock: String(stock), barcodes, price: String(price), cost: String(cost ?? form.cost) };
  });
}
