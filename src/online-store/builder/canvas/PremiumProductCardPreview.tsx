/*
 * Draws a product card from whatever is known of a product, filling each gap: "Producto" for a
 * missing name, 0 for a missing price and an empty address for a missing picture.
 */
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import { formatMoney } from "../../../core/rules/money";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";

interface PremiumProductCardPreviewProps {
  product: { name?: string; price?: number; image?: string; images?: readonly string[] };
  /** The store's look. Without it, the card is a plain one. */
  design?: Partial<Pick<PremiumStorefrontTheme, "cardClassName" | "cardStyleObject">>;
}

const PLAIN = "rounded-[8px] border border-gray-200 bg-white shadow-sm";

/** A card that stands where a product will be. */
export function PremiumProductCardPreview({ product, design = {} }: PremiumProductCardPreviewProps) {
  // The plain look applies only when no class name is given; an empty one leaves the card without
  // it.
  const { cardClassName = PLAIN, cardStyleObject } = design;
  // An empty `image` counts as missing below, so the first of `images` is shown instead, if there
  // is one.
  const { name, price = 0, image, images = [] } = product;
  return (
    <article className={`overflow-hidden text-gray-950 ${cardClassName}`} style={cardStyleObject}>
      <ProgressiveImage
        src={image || images[0] || ""}
        alt=""
        className="aspect-4/3 w-full object-cover"
        fallbackClassName="grid aspect-4/3 w-full place-items-center bg-current/8 text-current/40"
      />
      <div className="p-3">
        <p className="line-clamp-2 font-semibold">{name || "Producto"}</p>
        <p className="mt-1 tabular-nums">{formatMoney(price)}</p>
      </div>
    </article>
  );
}
