/*
 * Shows one list of invented products in two storefront components, a featured row and a full
 * collection, under controls that change their settings. The query of the address supplies the
 * first style, count and pagination mode; afterwards the component's state decides. A change of
 * style reaches the resolved theme, the shared shelf props and the settings of both components.
 * Opening or adding a product merely writes a message next to the controls.
 */
import { type CSSProperties, useMemo, useState } from "react";
import { PremiumFeaturedProducts } from "../src/online-store/storefront/products/PremiumFeaturedProducts";
import { PremiumProductCollection } from "../src/online-store/storefront/products/PremiumProductCollection";
import type { ShelfProps } from "../src/online-store/storefront/storefrontProps";
import { StoreLook } from "../src/online-store/storefront/storeLook";
import { premiumStorefrontStyles } from "../src/store-design/builderTheme";
import { normalizeProductCollectionSettings } from "../src/store-design/productCollection/collectionSettings";
import { resolvePremiumStorefrontTheme } from "../src/store-design/storefrontTheme";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";
import { inventProducts } from "./storefrontGoods";
import "../src/online-store/storefront/storefront.css";

const STYLES = premiumStorefrontStyles.map((value) => ({ value, label: value }));
/**
 * Covers an ordinary shelf, a very long one, a single product and an empty shelf.
 */
const COUNTS = [40, 3_000, 1, 0].map((value) => ({ value, label: `${value} productos` }));
const MODES = ["none", "load-more", "pages"].map((value) => ({ value, label: value }));
/**
 * The cast satisfies the type alone; at run time the object has no fields. Being a module
 * constant, it is also the same object in each rendering.
 */
const MARK = {} as ShelfProps["watermarkSettings"];

/**
 * Read once, when the module loads, so later changes to the address, such as those that syncUrl
 * asks for, don't reach the first values below.
 */
const asked = new URLSearchParams(location.search);
/**
 * A style that isn't in the list finds no entry, so the optional value is undefined and "standard"
 * is used, just as when the address names none.
 */
const firstStyle = STYLES.find(({ value }) => value === asked.get("style"))?.value ?? "standard";

/** The products of an online store, in each of its seven styles. */
export function StoreShelves() {
  const [storefrontStyle, setStyle] = useState(firstStyle);
  // The default applies only when the address has no count: `?count=0` stays 0, and `?count=12`
  // works although no segment offers it.
  const [count, setCount] = useState(Number(asked.get("count") ?? 40));
  const [paginationMode, setMode] = useState(asked.get("pages") ?? "none");
  const [restaurantMode, setRestaurant] = useState(false);
  const [done, setDone] = useState("");
  // Changing the style or writing a message keeps the same array, so up to 3,000 products and
  // their photos aren't made again.
  const items = useMemo(() => inventProducts(count), [count]);
  const theme = resolvePremiumStorefrontTheme(designSampleStore(storefrontStyle).builder?.theme);
  // Keeps the callbacks the same when the count, the pagination mode or the message changes. The
  // state setter inside them never changes, so it needn't be a dependency.
  const shelf = useMemo(
    (): ShelfProps => ({
      ...{ storefrontStyle, restaurantMode, watermarkSettings: MARK },
      getProductUrl: ({ id }) => `#${id}`,
      onOpenProduct: ({ name }) => setDone(`Abierto: ${name}`),
      onAddProduct: ({ name }) => setDone(`Agregado: ${name}`),
    }),
    [storefrontStyle, restaurantMode],
  );
  // These settings are for the full collection. The featured row gets its own below, with the
  // section type "featured" and no pagination mode.
  const settings = normalizeProductCollectionSettings({
    storefrontStyle,
    collectionConfig: { paginationMode, syncUrl: true, viewToggleEnabled: true, filterLayout: "" },
  });
  // The collection's key joins style and pagination mode, so a change of either mounts it anew and
  // drops the state it held. A change of the count keeps it mounted and hands it another list.
  return (
    <Section title="Productos de la tienda en línea">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl aria-label="Estilo" value={storefrontStyle} onChange={setStyle} options={STYLES} />
        <QuorviSegmentedControl aria-label="Cantidad" value={count} onChange={setCount} options={COUNTS} />
        <QuorviSegmentedControl aria-label="Páginas" value={paginationMode} onChange={setMode} options={MODES} />
        <QuorviSwitch
          label="Restaurante"
          checked={restaurantMode}
          onChange={({ target }) => setRestaurant(target.checked)}
        />
        <output>{done}</output>
      </div>
      <StoreLook value={theme}>
        <div
          className={`premium-design-system premium-storefront-runtime ${theme.typographyClassName}`}
          style={theme.rootStyle as CSSProperties}
        >
          <PremiumFeaturedProducts
            {...shelf}
            items={items}
            settings={normalizeProductCollectionSettings({ sectionType: "featured", storefrontStyle })}
          />
          <PremiumProductCollection
            key={`${storefrontStyle} ${paginationMode}`}
            {...shelf}
            items={items}
            settings={settings}
            categories={[]}
            urlStateNamespace="productos-catalog"
          />
        </div>
      </StoreLook>
    </Section>
  );
}
