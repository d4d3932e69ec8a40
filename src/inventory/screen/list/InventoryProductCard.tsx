import { memo } from "react";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { describeProduct } from "../../../goods/model/productTexts";
import { InventoryProductActions } from "./InventoryProductActions";
import { InventoryProductThumbnail } from "./InventoryProductThumbnail";
import { getIdentityLabel, getInventoryHiddenLabel, getKindLabel } from "./itemLabels";
import { hasFewActions, type InventoryItemView } from "./itemView";
import { getListTexts } from "./listTexts";
import { StockLabel } from "./StockLabel";

/** A product on a phone. Every card is equally high. A tap beside its buttons opens it. */
export const InventoryProductCard = memo(function InventoryProductCard(view: InventoryItemView) {
  const { item, stock, restaurantMode, canEdit, onOpenProduct } = view;
  const { price, priceUnit } = describeProduct(item, stock);
  const hiddenLabel = getInventoryHiddenLabel(item, restaurantMode);
  const details = [getKindLabel(item, restaurantMode), getIdentityLabel(item, restaurantMode)].filter(Boolean);
  // What a restaurant says of a dish needs the line for itself.
  const isShort = !restaurantMode && hasFewActions(view);
  const stockColours = view.onViewStock ? "border-brand" : "border-transparent bg-surface-2";
  return (
    <article
      className={`@container relative rounded-card border border-line bg-surface hover:border-muted ${hiddenLabel ? "text-muted" : ""}`}
    >
      <div
        className={`grid items-center gap-x-3 gap-y-1.5 p-2 ${isShort ? "grid-cols-[auto_minmax(0,1fr)_auto]" : "@2xl:grid-cols-[auto_minmax(0,1fr)_auto] grid-cols-[auto_minmax(0,1fr)]"}`}
      >
        <InventoryProductThumbnail
          {...view}
          className={`@2xl:row-span-2 h-[3.5lh] ${hiddenLabel ? "opacity-50" : ""}`}
        />
        <div className={`h-[3.5lh] ${isShort ? "@2xl:col-span-1 col-span-2" : ""}`}>
          <button
            type="button"
            disabled={!onOpenProduct}
            onClick={() => onOpenProduct?.(item)}
            className={`text-pretty text-left font-medium after:absolute after:inset-0 ${hiddenLabel ? "line-clamp-1" : "line-clamp-2"}`}
          >
            {item.name}
          </button>
          <p className="truncate text-caption text-muted">{details.join(" · ")}</p>
          <p className="line-clamp-2 text-caption uppercase">{hiddenLabel}</p>
        </div>
        <div className="@2xl:col-span-1 @2xl:col-start-2 col-span-2 flex items-center gap-2 tabular-nums">
          <StockLabel
            {...view}
            prefix="Stock "
            className={`relative shrink-0 rounded-control border px-2 py-0.5 text-caption ${stockColours}`}
          />
          <p className="min-w-0 flex-1 truncate text-caption text-muted">{describeSale(view)}</p>
          {!isComponentGroupItem(item) && (
            <p className="shrink-0 font-semibold">
              {price}
              <span className="font-normal text-muted">{priceUnit}</span>
            </p>
          )}
        </div>
        {canEdit && (
          <footer
            className={`relative @2xl:col-span-1 @2xl:col-start-3 @2xl:row-span-2 @2xl:row-start-1 flex justify-end ${isShort ? "" : "col-span-2"}`}
          >
            <InventoryProductActions {...view} />
          </footer>
        )}
      </div>
    </article>
  );
});

/** What differs from a product that is sold from the shelf. */
function describeSale({ item, restaurantMode }: InventoryItemView): string {
  const texts = getListTexts(restaurantMode);
  if (isComponentGroupItem(item)) return texts.groupIsInternal;
  return item.madeToOrder ? texts.madeToOrder : "";
}
