/*
 * Shows invented products in the chosen catalog style, with controls for their number and for what
 * the store offers. The controls change state here, from which one set of props is built for both
 * views. The views report back through `actions`, which changes the selected category or prints
 * the name of the opened product.
 */
import { useMemo, useState } from "react";
import type { CatalogDisplayStyle } from "../src/catalog/displayStyle";
import { EditorialCatalogView } from "../src/catalog/storefront/products/EditorialCatalogView";
import { PublicCatalogProductGrid } from "../src/catalog/storefront/products/ProductGrid";
import type { ProductGridProps } from "../src/catalog/storefront/storefrontProps";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";
import { categories, inventProducts } from "./storefrontGoods";

const STYLES: { value: CatalogDisplayStyle; label: string }[] = [
  { value: "classic", label: "Tarjetas" },
  { value: "list", label: "Lista" },
  { value: "editorial", label: "Revista" },
];
/**
 * Covers an ordinary store, a very large one and an empty one.
 */
const COUNTS = [60, 5_000, 0].map((value) => ({ value, label: `${value.toLocaleString("es-CO")} productos` }));
/**
 * The keys are also the names read from `switches` below, so renaming one means changing both
 * places.
 */
const SWITCHES = {
  canOrder: "Con pedidos",
  isTall: "Fotos 3:4",
  hasPhotos: "Con fotos",
  showsCategories: "Primero las categorías",
  isRestaurant: "Restaurante",
};
const MARK = { enabled: true, layers: [{ text: "Luz del Sur", textSize: 26, position: "bottom-right" }] };

/** A store's products as buyers see them. */
export function CatalogProducts() {
  const [style, setStyle] = useState<CatalogDisplayStyle>("classic");
  const [count, setCount] = useState(60);
  // A switch that is missing here counts as off.
  const [switches, setSwitches] = useState<Partial<Record<string, boolean>>>({ hasPhotos: true });
  const [selectedCategoryId, setCategoryId] = useState("");
  const [categoriesOpen, setCategoriesOpen] = useState(false);
  const [opened, setOpened] = useState("");
  // Keeps the same products until their number or the photos change, so other switches don't
  // rebuild up to 5,000 of them.
  const items = useMemo(() => inventProducts(count, { hasPhotos: switches.hasPhotos }), [count, switches.hasPhotos]);
  // State setters don't change between renders, so the empty dependency list is enough and the
  // views receive the same callbacks each time.
  const actions = useMemo(() => {
    // Sets both values together, so choosing a category also closes the list of categories unless
    // the caller asks for it open.
    const show = (categoryId: string, areCategoriesOpen = false) => {
      setCategoryId(categoryId);
      setCategoriesOpen(areCategoriesOpen);
    };
    return {
      onSelectCategory: show,
      onOpenCategories: () => show("", true),
      onBackToCategories: () => show("", true),
      onShowProducts: () => show("todos"),
      onOpenProduct: ({ name }: { name: string }) => setOpened(`Abierto: ${name}`),
      getProductUrl: ({ id }: { id: string }) => `#${id}`,
    };
  }, []);
  // Without orders `onAddProduct` is undefined rather than an empty function. Adding a product
  // prints its name just as opening it does.
  const props: ProductGridProps = {
    items,
    categories,
    selectedCategoryId,
    categoriesOpen,
    ...actions,
    watermarkSettings: MARK as unknown as ProductGridProps["watermarkSettings"],
    onAddProduct: switches.canOrder ? actions.onOpenProduct : undefined,
    restaurantMode: switches.isRestaurant,
    categoryCarouselAtEnd: true,
    showAllPaymentMethods: true,
  };
  // The editorial view takes only the shared props, so the switches for tall photos and for
  // categories first have no effect on it.
  return (
    <Section title="Productos del catálogo">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl aria-label="Estilo" value={style} onChange={setStyle} options={STYLES} />
        <QuorviSegmentedControl aria-label="Cantidad" value={count} onChange={setCount} options={COUNTS} />
        {Object.entries(SWITCHES).map(([name, label]) => (
          <QuorviSwitch
            key={name}
            label={label}
            checked={switches[name] ?? false}
            onChange={({ target }) => setSwitches({ ...switches, [name]: target.checked })}
          />
        ))}
        <output>{opened}</output>
      </div>
      {style === "editorial" ? (
        <EditorialCatalogView {...props} />
      ) : (
        <PublicCatalogProductGrid
          {...props}
          displayStyle={style}
          photoAspectRatio={switches.isTall ? "3:4" : "1:1"}
          showCategoriesFirst={switches.showsCategories}
        />
      )}
    </Section>
  );
}
