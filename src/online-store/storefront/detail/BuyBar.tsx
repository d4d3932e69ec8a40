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
 * What one unit costs and how to have it, always in sight. Beside the photos of a large store both stand there already, once
 * there is room beside them.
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
        <div className="max-w-40 shrink-0">
          <DetailPrice {...props} amountClassName="text-title font-bold" />
          {/* The first one is chosen already, below the edge of a small phone. */}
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

/** With what it was before, while there is an offer. */
export function DetailPrice({ opened, amountClassName, align = "left" }: DetailPriceProps) {
  const { price, regularPrice, weightUnit } = opened.choice;
  const currentLabel = describePrice(price, weightUnit);
  if (regularPrice === undefined) {
    return <p className={`tabular-nums ${amountClassName} ${align === "right" ? "text-right" : ""}`}>{currentLabel}</p>;
  }
  const labels = { currentLabel, regularLabel: formatUnitPrice(regularPrice) };
  return <PublicDiscountPrice {...labels} align={align} amountClassName={amountClassName} />;
}

/** With how much of it, where it is weighed. Of anything else the buyer changes the number in the cart. */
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
