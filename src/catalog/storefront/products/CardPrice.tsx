import { PublicDiscountPrice } from "../merchandising/PublicDiscountPrice";
import type { CardPrice as PriceLabels } from "../merchandising/useCardPrice";

interface CardPriceProps extends Pick<PriceLabels, "currentLabel" | "regularLabel" | "requiresCode"> {
  align: "left" | "center";
}

/** Shows the price, together with the earlier one while there is an offer. */
export function CardPrice(props: CardPriceProps) {
  if (props.regularLabel) return <PublicDiscountPrice {...props} />;
  return <span className="font-semibold text-input tabular-nums">{props.currentLabel}</span>;
}
