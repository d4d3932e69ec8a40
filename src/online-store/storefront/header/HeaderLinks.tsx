/*
 * Two rows for a header: links to pages, and buttons that choose a category through a callback.
 * Both cut their list to the first entries that have room and render nothing when it is empty, so
 * no empty navigation landmark is left behind. The caller styles the row and its entries
 * separately.
 */
import type { StorefrontHeaderProps } from "../storefrontProps";

interface HeaderLinksProps extends Pick<StorefrontHeaderProps, "navigationLinks"> {
  /** How many links have room. */
  most?: number;
  className: string;
  link: string;
}

/** How many links fit into a bar on a wide screen. */
export const MOST_LINKS = 6;

/** Links to the store's own pages. */
export function HeaderLinks({ navigationLinks, most = MOST_LINKS, className, link }: HeaderLinksProps) {
  // Keeps the owner's order: of eight links with the default of 6, the last two are left out here.
  const shown = navigationLinks.slice(0, most);
  if (shown.length === 0) return null;
  // A link's extra attributes are spread first, so they can't replace its href, aria-current or
  // classes.
  return (
    <nav aria-label="Páginas" className={className}>
      {shown.map(({ id, label, href, isCurrent, attributes }) => (
        <a
          key={id}
          {...attributes}
          href={href}
          aria-current={isCurrent ? "page" : undefined}
          className={`flex min-h-11 shrink-0 items-center whitespace-nowrap ${link}`}
        >
          {label}
        </a>
      ))}
    </nav>
  );
}

interface CategoryButtonsProps extends Pick<StorefrontHeaderProps, "categories" | "onSelectCategory"> {
  label: string;
  most?: number;
  className: string;
  button: string;
}

/**
 * Shows up to 8 categories by default, and any beyond that are dropped without a hint in the row.
 */
export function CategoryButtons({ categories, onSelectCategory, label, most = 8, ...look }: CategoryButtonsProps) {
  if (categories.length === 0) return null;
  return (
    <nav aria-label={label} className={look.className}>
      {categories.slice(0, most).map(({ id, name }) => (
        <button
          key={id}
          type="button"
          onClick={() => onSelectCategory(id)}
          className={`min-h-11 shrink-0 whitespace-nowrap ${look.button}`}
        >
          {name}
        </button>
      ))}
    </nav>
  );
}
