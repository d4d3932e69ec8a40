/*
 * Decides how a section of featured products is drawn. If any setting needs a list with controls,
 * pages or an address, everything is handed to the full collection. Otherwise the products are cut
 * to the owner's limit and drawn under a heading, either in a row that scrolls sideways or as
 * shelf cards. What the cards share travels as one rest object, so it reaches them unchanged on
 * each path.
 */
import { use } from "react";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import { SectionHeading } from "../sections/StoreSection";
import type { FeaturedProductsProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { PremiumProductCard } from "./PremiumProductCard";
import { PremiumProductCollection } from "./PremiumProductCollection";
import { ShelfCards } from "./ShelfCards";

/**
 * Shows the store's best products: as a plain shelf, or as a full list when the owner lets buyers search, filter or
 * sort them.
 */
export function PremiumFeaturedProducts({
  items,
  settings,
  isUntitled,
  urlStateNamespace,
  ...shelf
}: FeaturedProductsProps) {
  const { restaurantMode, storefrontStyle } = shelf;
  const theme = use(StoreLook);
  const { searchEnabled, filtersEnabled, sortEnabled, viewToggleEnabled, paginationMode, syncUrl } = settings;
  // Comes before both ways of drawing, so a section without products leaves no heading or empty
  // controls behind.
  if (items.length === 0) return null;
  // One of these is enough, even syncUrl alone, because the plain shelf below has no state that
  // could be searched, paged or written to the address.
  if (searchEnabled || filtersEnabled || sortEnabled || viewToggleEnabled || paginationMode !== "none" || syncUrl) {
    return (
      <PremiumProductCollection
        {...shelf}
        items={items}
        settings={settings}
        isUntitled={isUntitled}
        urlStateNamespace={urlStateNamespace}
        categories={NO_CATEGORIES}
        isFeatured
      />
    );
  }
  const { eyebrow, text } = describeShelf(storefrontStyle, restaurantMode);
  // A limit of 0 means no limit: it becomes undefined, and slice then runs to the end. A limit of
  // 8 keeps the first 8. The full list above gets its items uncut, together with the settings.
  const shown = items.slice(0, settings.limit || undefined);
  // The row belongs to one style, and an owner who chose the list layout still gets a list there.
  const isRow = storefrontStyle === "institutional-commerce" && settings.layout !== "list";
  return (
    <section data-premium-featured-style={storefrontStyle} className={theme.sectionPaddingClassName}>
      <div className={`mx-auto flex flex-col gap-5 px-4 ${theme.sectionWidthClassName}`}>
        {!isUntitled && (
          <SectionHeading
            eyebrow={eyebrow}
            title={settings.title || (restaurantMode ? "Platos recomendados" : "Productos destacados")}
            text={text}
            className="mb-0!"
          />
        )}
        {isRow ? (
          <ul className="premium-columns sideways-row -mx-4 flex snap-x scroll-px-4 gap-4 px-4 pb-2">
            {shown.map((item) => (
              <li key={item.id} className="premium-tile w-[clamp(16rem,30%,22rem)] shrink-0 snap-start">
                <PremiumProductCard {...shelf} item={item} />
              </li>
            ))}
          </ul>
        ) : (
          <ShelfCards shelf={shelf} items={shown} layout={settings.layout} cardStyle={settings.cardStyle} isWhole />
        )}
      </div>
    </section>
  );
}

/** Without the store's categories, the list offers those that its products name. */
const NO_CATEGORIES: [] = [];

function describeShelf(style: PremiumStorefrontStyle, restaurantMode: boolean): { eyebrow: string; text?: string } {
  if (style === "studio-scheduling") {
    return {
      eyebrow: "Una seleccion para ti",
      text: restaurantMode
        ? "Descubre opciones elegidas por el restaurante y revisa cada detalle antes de armar tu pedido."
        : "Descubre opciones elegidas por la tienda y revisa cada detalle antes de enviar tu solicitud.",
    };
  }
  // Styles without words of their own get a short eyebrow and no text, which is why text is
  // optional in the returned type.
  if (style !== "institutional-commerce") return { eyebrow: "Destacados" };
  return restaurantMode
    ? {
        eyebrow: "Selección del restaurante",
        text: "Platos y bebidas elegidos para ayudarte a decidir más rápido.",
      }
    : {
        eyebrow: "Seleccion de la tienda",
        text: "Productos elegidos para ayudarte a encontrar una buena opcion mas rapido.",
      };
}
