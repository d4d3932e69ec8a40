/*
 * Draws a row of category cards that scrolls sideways, under a heading with a button that leads to
 * all categories.
 */
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { CatalogCategoryCard } from "./CategoryCard";
import type { CategoryCardContent } from "./categoryCards";

/**
 * Apart from `cards` and `onShowAll`, these props are spread onto each category card as they are,
 * so their names have to match the props of `CatalogCategoryCard`.
 */
interface OtherCategoriesProps {
  cards: readonly CategoryCardContent[];
  restaurantMode: boolean;
  photoAspectRatio?: PhotoAspectRatio;
  watermarkSettings: unknown;
  onSelect: (categoryId: string) => void;
  onShowAll: () => void;
}

/**
 * The cards at places 0 and 1 get `priority`, the later ones don't.
 */
const CARDS_IN_SIGHT = 2;

/** Stands at the end of a category, and leads to the others. */
export function OtherCategories({ cards, onShowAll, ...card }: OtherCategoriesProps) {
  // Without cards the heading and the button go too, so a caller can pass an empty list instead of
  // checking first.
  if (cards.length === 0) return null;
  return (
    <section aria-label="Otras categorías del menú" className="flex min-w-0 flex-col gap-3 pt-4">
      <div className="flex items-end justify-between gap-3">
        <div className="min-w-0">
          <p className="text-caption text-muted">Sigue explorando</p>
          <h2 className="font-semibold text-input">Otras categorías del menú</h2>
        </div>
        <QuorviSecondaryButton onClick={onShowAll} className="shrink-0">
          Ver todas
        </QuorviSecondaryButton>
      </div>
      <ul className="sideways-row to-page-edge flex snap-x gap-3 overscroll-x-contain">
        {cards.map((category, place) => (
          <li key={category.id} className="w-40 shrink-0 snap-start sm:w-48">
            <CatalogCategoryCard {...card} category={category} priority={place < CARDS_IN_SIGHT} />
          </li>
        ))}
      </ul>
    </section>
  );
}
