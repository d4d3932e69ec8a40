/*
 * Lays out the category cards in a grid and adds a last one for products without a category when
 * there are any. Choosing any card, the added one included, goes to the parent through the same
 * `onSelect`.
 */
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { CatalogCategoryCard } from "./CategoryCard";
import { type CategoryCardContent, UNCATEGORIZED } from "./categoryCards";

interface CategoryOverviewProps {
  cards: readonly CategoryCardContent[];
  /** The number of products without a category. 0 if the store doesn't show them separately. */
  uncategorizedCount: number;
  hasHeading: boolean;
  restaurantMode: boolean;
  photoAspectRatio?: PhotoAspectRatio;
  watermarkSettings: unknown;
  onSelect: (categoryId: string) => void;
}

/**
 * Places 0 to 3 get priority: one row of the widest grid, two rows on a phone.
 */
const CARDS_IN_SIGHT = 4;

export function CategoryOverview(props: CategoryOverviewProps) {
  // What remains in `card` goes unchanged to each card: the photo ratio, the watermark settings
  // and `onSelect`.
  const { cards, uncategorizedCount, hasHeading, restaurantMode, ...card } = props;
  // It has neither cover nor collage images.
  const uncategorized = {
    id: UNCATEGORIZED,
    name: "Sin categoria",
    description: restaurantMode ? "Platos y bebidas sin categoria asignada" : "Productos sin categoria asignada",
    productCount: uncategorizedCount,
  };
  return (
    <section aria-label="Categorías" className="flex flex-col gap-3">
      {hasHeading && <h2 className="font-semibold text-title">Categorías:</h2>}
      <ul className="grid grid-cols-2 gap-3 md:grid-cols-3 lg:grid-cols-4">
        {[...cards, ...(uncategorizedCount > 0 ? [uncategorized] : [])].map((category, place) => (
          <li key={category.id}>
            <CatalogCategoryCard
              {...card}
              category={category}
              restaurantMode={restaurantMode}
              priority={place < CARDS_IN_SIGHT}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
