/*
 * Draws a category as one large button, with photos on top and the texts and product count below.
 * A press anywhere on it passes the category's id to `onSelect`. A cover and a collage take the
 * same path through `CategoryImageCollage`, the cover as a list of one.
 */
import { memo } from "react";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { getPhotoAspectClass } from "../../displayStyle";
import { CategoryImageCollage } from "../../photos/CategoryImageCollage";
import type { MarkedPhotoProps } from "../../photos/MarkedPhoto";
import { formatCatalogItemCount } from "./catalogWording";
import type { CategoryCardContent } from "./categoryCards";

interface CategoryCardProps extends Pick<MarkedPhotoProps, "priority" | "watermarkSettings"> {
  category: CategoryCardContent;
  photoAspectRatio?: PhotoAspectRatio;
  restaurantMode?: boolean;
  onSelect: (categoryId: string) => void;
}

/** A category with the cover that the store chose, or with photos of its products. */
export const CatalogCategoryCard = memo(function CatalogCategoryCard(props: CategoryCardProps) {
  // `memo` compares the props by identity, so a parent that builds a new `category` or `onSelect`
  // at each render has the card drawn again each time.
  const { category, photoAspectRatio, restaurantMode, priority, watermarkSettings, onSelect } = props;
  // An empty `imageUrl` counts as no cover. Without `collageImages` either, the collage gets an
  // empty list.
  const { id, name, description, imageUrl, collageImages = [], productCount } = category;
  return (
    <button
      type="button"
      onClick={() => onSelect(id)}
      className="flex size-full flex-col overflow-hidden rounded-card border border-line bg-surface text-left hover:border-ink"
    >
      <span className={`block w-full overflow-hidden ${getPhotoAspectClass(photoAspectRatio)}`}>
        <CategoryImageCollage
          images={imageUrl ? [imageUrl] : collageImages}
          priority={priority}
          watermarkSettings={watermarkSettings}
        />
      </span>
      <span className="flex flex-col gap-0.5 p-3">
        <span className="line-clamp-2 font-semibold">{name}</span>
        {description && <span className="line-clamp-2 text-muted text-small">{description}</span>}
        <span className="text-muted text-small tabular-nums">
          {formatCatalogItemCount(productCount, restaurantMode)}
        </span>
      </span>
    </button>
  );
});
