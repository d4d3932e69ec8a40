import {
  findProductBarcodeEntry,
  findVariantBarcodeEntry,
  findVariantByCode,
  getProductInternalQrCode,
} from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { countUncodedUnits } from "../../goods/model/productStock";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { findProductByCode } from "../../goods/stock/findProduct";
import type { ProductSelection } from "../../sales/records/cartLine";
import type { PosSaleStore, PosStores } from "../sale/posSaleState";
import { whenIdle } from "../sale/whenIdle";
import { reportRefusedArticle, settleUnknownCode } from "./refusedArticles";
import type { CartActions } from "./useCartActions";

export const describeUnknownCode = (code: string) => `No se encontro un producto con este código: ${code.trim()}`;

/** Sells what carries the code, wherever that was read or typed. One that no product has leads to a question. */
export function lookupScannedCode(
  { sale, shell }: PosStores,
  { addProduct, closePrompt }: Pick<CartActions, "addProduct" | "closePrompt">,
  code: string,
  isTyped = false,
): void {
  whenIdle(sale, () => {
    const { data, settings, actions } = shell.getState();
    const product = findProductByCode(data.activeInventory, code);
    if (product) {
      const { prompt } = sale.getState();
      const question = prompt?.kind === "code-choice" && prompt.product.id === product.id ? prompt : undefined;
      const answer = question && answerByCode(product, code);
      if (answer) {
        // The open question would otherwise add a second unit.
        closePrompt();
        addProduct(product, { ...question.selection, ...answer, addonIds: question.selection.addonIds ?? [] }, true);
      } else addProduct(product, chooseByCode(product, code), true);
      // The next question would be hidden behind the camera.
      if (sale.getState().prompt || product.addons?.length) closeScanner(sale);
      // Whoever types a code corrects the slip before it.
      if (!sale.getState().prompt) settleUnknownCode(sale, isTyped ? undefined : code);
    } else if (settings.canCreateInventoryFromScan && !settings.restaurantMode) {
      closeScanner(sale);
      sale.setState(({ unknownCodes }) => ({ unknownCodes: [...new Set(unknownCodes).add(code.trim())] }));
    } else {
      actions.showNotification(describeUnknownCode(code), "error");
      reportRefusedArticle(sale, "", code.trim());
    }
  });
}

/**
 * The choice that the code already makes. A product's own code says no more than a tap on the product, unless it stands on
 * the units that no further code counts.
 */
function chooseByCode(product: InventoryProduct, code: string): ProductSelection | undefined {
  const coded = findVariantBarcodeEntry(product, code);
  if (coded) return { variantId: getVariantKey(coded.variant), barcodeCode: coded.entry.code, addonIds: [] };
  const entry = findProductBarcodeEntry(product, code);
  if (entry) return { barcodeCode: entry.code, addonIds: [] };
  const variant = findVariantByCode(product, code);
  if (variant) {
    return { variantId: getVariantKey(variant), addonIds: [], allowGeneralStock: isOnOtherUnits(variant, code) };
  }
  const hasOptions = getSelectableVariants(product).length > 0 || Boolean(product.addons?.length);
  return !hasOptions && isOnOtherUnits(product, code) ? { addonIds: [], allowGeneralStock: true } : undefined;
}

/** Whether the code is the plain one of a product or variant where further codes count only some of the units. */
function isOnOtherUnits(holder: InventoryProduct | ProductVariant, code: string): boolean {
  return toText(holder.barcode).trim() === code.trim() && countUncodedUnits(holder, holder) > 0;
}

/** The answer that a code gives to the question which units are meant. An internal code stands for all units. */
function answerByCode(product: InventoryProduct, code: string): ProductSelection | undefined {
  const selection = chooseByCode(product, code);
  if (selection?.barcodeCode) return selection;
  const isGeneral = [product, ...(product.variants ?? [])].some(
    (item) => getProductInternalQrCode(item) === code.trim() || isOnOtherUnits(item, code),
  );
  return isGeneral ? { ...selection, allowGeneralStock: true } : undefined;
}

function closeScanner(sale: PosSaleStore): void {
  if (sale.getState().dialog === "scanner") sale.setState({ dialog: null });
}
