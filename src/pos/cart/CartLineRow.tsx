import { Pencil, Trash2 } from "lucide-react";
import { memo, useRef } from "react";
import { formatMoney, formatUnitPrice } from "../../core/rules/money";
import { getAddonPrice } from "../../goods/model/productAddons";
import { allowsPosSaleWithoutStock } from "../../goods/model/productListing";
import { getInventoryThumbnailUrl } from "../../goods/model/productPhotos";
import { isManualCartItem } from "../../goods/stock/manualLines";
import {
  describeUnits,
  formatWeightQuantity,
  getWeightUnit,
  isWeightPricedProduct,
} from "../../goods/stock/productWeightPricing";
import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemDiscountLabel } from "../../sales/records/cartLinePrice";
import { nameWithValues } from "../../ui/controls/nameWithValues";
import { QuantityStepper } from "../../ui/controls/QuantityStepper";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useIsSoldOut } from "../menu/useIsSoldOut";
import { getDisplayLine } from "../sale/posDerived";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { describeKitchenDetails } from "../tableService/kitchenDetails";
import type { CartLineSwipe } from "./cartLineSwipe";
import { getCartLineKey } from "./cartLines";
import { useCartActions } from "./useCartActions";
import { useShowWhenAdded } from "./useShowWhenAdded";
import { weighOrderedLine } from "./weightEntry";

const SOLD_OUT = "Agotado en cocina";

interface CartLineRowProps {
  line: CartLine;
  isDeleteShown: boolean;
  swipe: Pick<CartLineSwipe, "getSwipeProps" | "hideAll">;
  onShowDetails: (line: CartLine) => void;
  onShowActions: (lineKey: string) => void;
}

export const CartLineRow = memo(function CartLineRow(props: CartLineRowProps) {
  const { line, isDeleteShown, swipe, onShowDetails, onShowActions } = props;
  const { changeQuantity } = useCartActions();
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const shown = getDisplayLine(line, inventory);
  const key = getCartLineKey(line);
  const details = listLineDetails(line, !restaurantMode);
  const isSoldOut = useIsSoldOut(line);
  const row = useRef<HTMLLIElement>(null);
  useShowWhenAdded(row, line.quantity);
  const remove = () => {
    swipe.hideAll();
    changeQuantity(key, -line.quantity);
  };
  return (
    <li ref={row} className="relative overflow-hidden border-line border-b last:border-b-0">
      <button
        type="button"
        aria-label={`Eliminar ${line.name}`}
        data-quorvi-pos-cart-delete="true"
        onClick={remove}
        className={`absolute inset-y-0 right-0 grid w-20 place-items-center bg-bad text-app ${isDeleteShown ? "" : "invisible"}`}
      >
        <Trash2 size={20} aria-hidden />
      </button>
      <div
        {...swipe.getSwipeProps(key)}
        className={`relative flex touch-pan-y items-center gap-3 bg-surface py-2 transition-transform duration-150 motion-reduce:transition-none ${isDeleteShown ? "-translate-x-20" : ""}`}
      >
        <button
          type="button"
          title={restaurantMode ? "Ver plato o bebida" : "Ver producto"}
          aria-label={`Ver información de ${line.name}`}
          onClick={() => onShowDetails(shown)}
        >
          <InventoryMediaImage
            product={shown}
            src={getInventoryThumbnailUrl(shown, shown.image ?? "")}
            alt={line.name}
            className="size-11"
            iconSize={20}
          />
        </button>
        <button
          type="button"
          aria-label={nameWithValues(`Opciones de ${line.name}`, ...details, ...(isSoldOut ? [SOLD_OUT] : []))}
          onClick={() => onShowActions(key)}
          className="min-w-0 flex-1 text-left"
        >
          <span
            className={`block font-medium ${restaurantMode ? "" : "truncate @max-xs:line-clamp-2 @max-xs:whitespace-normal"}`}
          >
            {line.name}
          </span>
          {details.map((text) => (
            <span key={text} className="block text-muted text-small tabular-nums">
              {text}
            </span>
          ))}
          {isSoldOut && <span className="block font-semibold text-bad text-small">{SOLD_OUT}</span>}
        </button>
        <div data-cart-line-controls>
          {isWeightPricedProduct(line) || line.orderedUnit ? (
            <WeightButton line={line} />
          ) : (
            <LineQuantity line={line} lineKey={key} />
          )}
        </div>
      </div>
    </li>
  );
});

/** The texts below a line's name, beginning with its price and quantity. */
function listLineDetails(line: CartLine, showsCode: boolean): string[] {
  const { price, quantity, orderedUnit, weightQuantity, weightUnitPrice, barcodeCode } = line;
  const isWeighed = isWeightPricedProduct(line);
  const unit = getWeightUnit(line.weightPricingUnit);
  return [
    isWeighed
      ? `${formatWeightQuantity(weightQuantity, unit.id)} - ${formatMoney(price)}`
      : `${orderedUnit ? formatUnitPrice(price) : formatMoney(price)} x ${describeUnits(quantity, orderedUnit)}`,
    isWeighed ? `${formatUnitPrice(weightUnitPrice)} por ${unit.shortLabel}` : "",
    getCartItemDiscountLabel(line),
    describeChoices(line),
    showsCode ? "" : describeKitchenDetails({ seatLabel: line.seatLabel, note: line.notes }),
    showsCode && barcodeCode ? `Código: ${barcodeCode}` : "",
  ].filter(Boolean);
}

/** The variant, and each extra with its price. */
function describeChoices({ variantName, addonsSelected = [] }: CartLine): string {
  const addons = addonsSelected.map((addon) => {
    const description = addon.customDescription ? `: ${addon.customDescription}` : "";
    return `${addon.name}${description} +${formatMoney(getAddonPrice(addon))}`;
  });
  return [variantName, ...addons].filter(Boolean).join(" - ");
}

/** Weighings don't merge or grow: each is corrected by itself, and so is what a buyer ordered by weight. */
function WeightButton({ line }: { line: CartLine }) {
  const { sale } = usePosStores();
  const edit = () => {
    const cartKey = getCartLineKey(line);
    const product = weighOrderedLine(line);
    const weightInput = String(product.weightQuantity ?? "");
    sale.setState({ prompt: { kind: "weight", product, selection: null, cartKey, weightInput } });
  };
  return (
    <QuorviSecondaryButton icon={Pencil} iconSize={16} aria-label={`Editar peso de ${line.name}`} onClick={edit}>
      <span className="max-sm:hidden">Editar</span>
    </QuorviSecondaryButton>
  );
}

function LineQuantity({ line, lineKey }: { line: CartLine; lineKey: string }) {
  const { changeQuantity } = useCartActions();
  const settings = usePosShell((shell) => shell.settings);
  const isUnlimited = isManualCartItem(line) || allowsPosSaleWithoutStock(line, settings);
  return (
    <QuantityStepper
      data-quorvi-themed-cart-quantity="true"
      name={line.name}
      quantity={line.quantity}
      available={isUnlimited ? null : (line.availableStockSnapshot ?? line.stock ?? 0)}
      onChange={(quantity) => changeQuantity(lineKey, quantity - line.quantity)}
    />
  );
}
