import { PublicDiscountPrice } from "../merchandising/PublicDiscountPrice";
import type { CardPrice as PriceLabels } from "../merchandising/useCardPrice";

interface CardPriceProps extends Pick<PriceLabels, "currentLabel" | "regularLabel"> {
  align: "left" | "center";
}

/** Shows the price, together with the earlier one while there is an offer. */
export function CardPrice({ currentLabel, regularLabel, align }: CardPriceProps) {
  if (regularLabel)
    return <PublicDiscountPrice currentLabel={currentLabel} regularLabel={regularLabel} align={align} />;
  return <span className="font-semibold text-input tabular-nums">{currentLabel}</span>;
}
