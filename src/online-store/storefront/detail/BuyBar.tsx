import { Plus } from "lucide-react";
import { use } from "react";
import { storefrontAccentButtonStyle } from "../../../catalog/storefront/merchandising/accentButtonStyle";
import { PublicDiscountPrice } from "../../../catalog/storefront/merchandising/PublicDiscountPrice";
import { AmountStepper, useAmount } from "../../../catalog/storefront/products/detail/AmountStepper";
import { describeAddAction } from "../../../catalog/storefront/products/detail/productChoice";
import { getSoldOutText } from "../../../catalog/storefront/products/productState";
import { formatUnitPrice } from "../../../core/rules/money";
import { describePrice } from "../../../goods/stock/productWeightPricing";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { StoreLook } from "../storeLook";
import type { DetailLayoutProps } from "./storeDetail";

/**
 * Shows the price of one unit and the button to buy it, always in sight. Wide layouts leave it out on large screens,
 * where both already stand beside the photos.
 */
export function BuyBar(props: DetailLayoutProps) {
  const { look, opened, restaurantMode } = props;
  const { variant } = opened.choice;
  if (!opened.onAdd) return null;
  return (
    <div
      className={`sticky bottom-0 z-1 border-line border-t bg-(--window-ground) ${props.isPage ? "pb-(--quorvi-mobile-safe-bottom)" : ""} ${look.isWide ? "lg:hidden" : ""}`}
    >
      <div className="flex flex-wrap items-center justify-between gap-3 px-4 py-3 lg:px-8">
        {/* As wide as its price: half a figure on the next line would read as another price. */}
        <div className="min-w-min max-w-40 shrink-0">
          <DetailPrice {...props} amountClassName="text-title font-bold" />
          {/* The first variant is preselected, and on a small phone its choice is below the visible part. */}
          {variant && <span className="block break-words text-small">{variant.name}</span>}
          {!opened.choice.isAvailable && (
            <span className="block text-muted text-small">{getSoldOutText(restaurantMode)}</span>
          )}
        </div>
        <AddButton {...props} className={`max-w-96 flex-1 ${opened.choice.weightUnit ? "max-sm:basis-full" : ""}`} />
      </div>
    </div>
  );
}

interface DetailPriceProps extends DetailLayoutProps {
  amountClassName: string;
  align?: "left" | "right";
}

/** The price, and during an offer the regular price, too. */
export function DetailPrice({ opened, amountClassName, align = "left" }: DetailPriceProps) {
  const { price, regularPrice, requiresCode, weightUnit } = opened.choice;
  const currentLabel = describePrice(price, weightUnit);
  if (regularPrice === undefined) {
    return <p className={`tabular-nums ${amountClassName} ${align === "right" ? "text-right" : ""}`}>{currentLabel}</p>;
  }
  const labels = { currentLabel, regularLabel: formatUnitPrice(regularPrice), requiresCode };
  return <PublicDiscountPrice {...labels} align={align} amountClassName={amountClassName} />;
}

/**
 * Adds the product to the cart. Only weighed products ask for the amount here: for others, buyers change the number in
 * the cart.
 */
export function AddButton({ opened, selection, restaurantMode, className }: DetailLayoutProps & { className: string }) {
  const { buttonStyleObject } = use(StoreLook);
  const { choice, onAdd } = opened;
  const [amount, setAmount] = useAmount(selection, choice.mostUnits);
  const canAdd = choice.isAvailable && choice.modifiers.valid;
  return (
    <div className={`flex flex-wrap items-center justify-end gap-3 ${className}`}>
      {choice.weightUnit && <AmountStepper choice={choice} amount={amount} onChange={setAmount} />}
      <QuorviPrimaryButton
        icon={Plus}
        disabled={!canAdd}
        onClick={() => onAdd?.(amount)}
        className="min-h-12 flex-1 px-3!"
        style={{ ...(canAdd && storefrontAccentButtonStyle), ...buttonStyleObject }}
      >
        {describeAddAction(choice.modifiers, restaurantMode, "adiciónes")}
      </QuorviPrimaryButton>
    </div>
  );
}
