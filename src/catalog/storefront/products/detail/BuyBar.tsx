/*
 * Draws the bar with the price, the amount and the add button of an opened product. The choice,
 * worked out by the detail view, supplies the price, the stock limit and whether the options are
 * valid, while the amount is state held here through useAmount. The stepper changes that amount,
 * and the button hands it to onAdd.
 */
import { formatUnitPrice } from "../../../../core/rules/money";
import { describePrice } from "../../../../goods/stock/productWeightPricing";
import { QuorviPrimaryButton } from "../../../../ui/controls/QuorviButtons";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { ProductDetailProps } from "../../storefrontProps";
import { CardPrice } from "../CardPrice";
import { getSoldOutText } from "../productState";
import { AmountStepper, useAmount } from "./AmountStepper";
import { describeAddAction, type ProductChoice } from "./productChoice";

interface BuyBarProps extends Pick<ProductDetailProps, "selection" | "restaurantMode"> {
  choice: ProductChoice;
  /**
   * Without it, the bar shows the price alone, with no stepper or button.
   */
  onAdd?: (quantity: number) => void;
  className?: string;
}

/**
 * Shows the price of one unit. If the catalog takes orders, it also has the amount and the button to add the product.
 * It stays visible while the page scrolls.
 */
export function BuyBar({ selection, restaurantMode = false, choice, onAdd, className = "" }: BuyBarProps) {
  const { modifiers, isAvailable, mostUnits } = choice;
  // The hook runs even when onAdd is missing, because React needs the same hooks in each render.
  // The amount is capped by the stock: with 5 chosen and mostUnits falling to 3, it becomes 3.
  const [amount, setAmount] = useAmount(selection, mostUnits);
  // AmountStepper tests the same condition, so its two buttons and the add button are blocked
  // together while an option is still missing or the product is unavailable.
  const canAdd = isAvailable && modifiers.valid;
  return (
    <div className={`@container ${className}`}>
      <div className="flex flex-wrap items-center gap-3">
        <Price choice={choice} restaurantMode={restaurantMode} />
        {onAdd && (
          <>
            <AmountStepper choice={choice} amount={amount} onChange={setAmount} />
            <QuorviPrimaryButton
              disabled={!canAdd}
              onClick={() => onAdd(amount)}
              style={canAdd ? storefrontAccentButtonStyle : undefined}
              className="basis-full @xl:min-w-64 @xl:basis-auto"
            >
              {describeAddAction(modifiers, restaurantMode)}
            </QuorviPrimaryButton>
          </>
        )}
      </div>
    </div>
  );
}

/**
 * An undefined regularPrice means that there is no earlier price to compare with, and it becomes
 * an empty label. The price stays visible for an unavailable product, with the sold-out text below
 * it.
 */
function Price({ choice, restaurantMode }: Pick<BuyBarProps, "choice" | "restaurantMode">) {
  const { price, regularPrice, requiresCode, weightUnit, isAvailable } = choice;
  return (
    <div className="mr-auto min-w-0">
      <CardPrice
        currentLabel={describePrice(price, weightUnit)}
        regularLabel={regularPrice === undefined ? "" : formatUnitPrice(regularPrice)}
        requiresCode={requiresCode}
        align="left"
      />
      {!isAvailable && <span className="block text-muted text-small">{getSoldOutText(restaurantMode)}</span>}
    </div>
  );
}
