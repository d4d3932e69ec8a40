import { memo } from "react";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { describeProduct } from "../../../goods/model/productTexts";
import { InventoryProductActions } from "./InventoryProductActions";
import { InventoryProductThumbnail } from "./InventoryProductThumbnail";
import { getIdentityLabel, getInventoryHiddenLabel, getKindLabel } from "./itemLabels";
import type { InventoryItemView } from "./itemView";
import { getListTexts } from "./listTexts";
import { StockLabel } from "./StockLabel";

/**
 * The height of the picture and of the text beside it: two lines for the name, and two for what identifies the product.
 */
const HEIGHT = "h-[3.6lh]";

/**
 * The places of price and stock. They are on the right as soon as the name still has enough room. A restaurant needs
 * more room for what it says about a dish.
 */
const PLACES = {
  shop: {
    grid: "@xs:grid-cols-[auto_minmax(0,1fr)_auto]",
    figures: "@xs:col-span-1 @xs:h-[3.6lh] @xs:flex-col-reverse @xs:items-end",
    footer: "@xs:col-span-3",
  },
  restaurant: { grid: "", figures: "@2xl:col-span-1 @2xl:h-[3.6lh] @2xl:flex-col-reverse @2xl:items-end", footer: "" },
};

/**
 * Shows a product on a phone. The width of the list decides where its parts are. All cards are equally high. A tap
 * outside the buttons opens the product.
 */
export const InventoryProductCard = memo(function InventoryProductCard(view: InventoryItemView) {
  const { item, stock, restaurantMode, canEdit, onOpenProduct } = view;
  const { price, priceUnit } = describeProduct(item, stock);
  const hiddenLabel = getInventoryHiddenLabel(item, restaurantMode);
  const kind = joinTexts([getKindLabel(item, restaurantMode), describeSale(view)]);
  const identity = getIdentityLabel(item, restaurantMode);
  const places = restaurantMode ? PLACES.restaurant : PLACES.shop;
  const stockColours = view.onViewStock ? "border-brand" : "border-transparent bg-surface-2";
  return (
    <article
      className={`relative rounded-card border border-line bg-surface hover:border-muted ${hiddenLabel ? "text-muted" : ""}`}
    >
      <div
        className={`grid @2xl:grid-cols-[auto_minmax(0,1fr)_auto_auto] grid-cols-[auto_minmax(0,1fr)] items-center gap-x-3 p-2 ${canEdit ? "pb-0.5 @2xl:pb-2" : ""} ${places.grid}`}
      >
        <InventoryProductThumbnail {...view} className={`${HEIGHT} ${hiddenLabel ? "opacity-50" : ""}`} />
        <div className={HEIGHT}>
          <button
            type="button"
            disabled={!onOpenProduct}
            onClick={() => onOpenProduct?.(item)}
            className={`text-pretty text-left font-medium after:absolute after:inset-0 ${hiddenLabel ? "line-clamp-1" : "line-clamp-2"}`}
          >
            {item.name}
          </button>
          <p className="truncate text-caption text-muted">{hiddenLabel ? joinTexts([kind, identity]) : kind}</p>
          {!hiddenLabel && <p className="truncate text-caption text-muted">{identity}</p>}
          <p className="line-clamp-2 text-caption uppercase">{hiddenLabel}</p>
        </div>
        <div className={`col-span-2 flex items-center justify-between gap-2 tabular-nums ${places.figures}`}>
          <StockLabel
            {...view}
            prefix="Stock "
            // The card itself opens something else, so the area that can be touched is as large as a thumb needs.
            className={`relative shrink-0 rounded-control border px-2 py-0.5 text-caption after:absolute after:-inset-x-2 after:-top-6 after:bottom-0 ${stockColours}`}
          />
          {!isComponentGroupItem(item) && (
            <p className="shrink-0 font-semibold">
              {price}
              <span className="font-normal text-muted">{priceUnit}</span>
            </p>
          )}
        </div>
        {canEdit && (
          <footer className={`relative col-span-2 @2xl:col-span-1 flex justify-end ${places.footer}`}>
            <InventoryProductActions {...view} />
          </footer>
        )}
      </div>
    </article>
  );
});

const joinTexts = (texts: string[]) => texts.filter(Boolean).join(" · ");

/** Names what differs from a product that is sold from the shelf. */
function describeSale({ item, restaurantMode }: InventoryItemView): string {
  const texts = getListTexts(restaurantMode);
  if (isComponentGroupItem(item)) return texts.groupIsInternal;
  return item.madeToOrder ? texts.madeToOrder : "";
}
