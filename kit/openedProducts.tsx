/*
 * Renders a product detail for one chosen example product, either as the catalog sheet or in a
 * premium online store style. inventKinds derives the example products from one model, and each
 * button stores the name of one of them in state. From that name the component looks up the
 * product on every render and passes it to the detail together with the selection and the photo
 * position. The detail holds neither of these itself: its callbacks send changes back here, and
 * the next render passes the new values down. Recommended products open by their id, which works
 * because each id equals the key of its product.
 */
import { useMemo, useState } from "react";
import { PublicProductDetailSheet } from "../src/catalog/storefront/products/ProductDetailSheet";
import type {
  ProductDetailProps,
  ProductSelection,
  StorefrontProduct,
} from "../src/catalog/storefront/storefrontProps";
import { PremiumProductDetail } from "../src/online-store/storefront/detail/PremiumProductDetail";
import { StoreLook } from "../src/online-store/storefront/storeLook";
import { premiumStorefrontStyles } from "../src/store-design/builderTheme";
import { resolvePremiumStorefrontTheme } from "../src/store-design/storefrontTheme";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { drawPhotos } from "./drawPhotos";
import { Section } from "./Section";
import { inventProducts } from "./storefrontGoods";

/**
 * Passed on only while hasMark is on; otherwise the detail gets an empty object. The cast where it
 * is used goes through unknown, so the compiler does not compare these fields with the real
 * settings type.
 */
const MARK = { enabled: true, layers: [{ text: "Luz del Sur", textSize: 26, position: "bottom-right" }] };
/**
 * Used as themeStyle for the catalog only. With a premium style, theme.rootStyle takes its place.
 */
const COLOURS = { "--catalog-accent-color": "#0f766e", "--catalog-accent-contrast": "#ffffff" };
/**
 * Choice that open restores. The handlers spread the selection into new objects, so this shared
 * constant is not changed by them.
 */
const NOTHING: ProductSelection = { variantId: "", addonIds: [] };

const CATALOG = "catálogo";
/**
 * The catalog comes first, then the premium styles. Labels equal values, so a style added to
 * premiumStorefrontStyles appears here without further work.
 */
const FACES = [CATALOG, ...premiumStorefrontStyles].map((value) => ({ value, label: value }));

/**
 * The keys double as the keys of the switches state, which the component reads by name. That state
 * is indexed by plain strings, so renaming a key here also means changing the places that read it.
 */
const SWITCHES = { editorialMode: "Revista", canOrder: "Con pedidos", hasMark: "Con marca" };

/** One opened product of each kind, as buyers see it in the store's catalog or online store. */
export function OpenedProducts() {
  // Made once per mount, so the photos are not drawn again on each render and the products keep
  // their identity.
  const products = useMemo(inventKinds, []);
  const [switches, setSwitches] = useState<Partial<Record<string, boolean>>>({ canOrder: true });
  const [name, setName] = useState("");
  const [selection, setSelection] = useState(NOTHING);
  const [photoIndex, setPhotoIndex] = useState(0);
  const [added, setAdded] = useState("");
  // The style parameter of the address picks the first face, and the catalog is used if the
  // parameter is absent. A value that matches no style also ends up in the catalog, because the
  // lookup below then finds nothing.
  const [face, setFace] = useState(new URLSearchParams(location.search).get("style") ?? CATALOG);
  const style = premiumStorefrontStyles.find((id) => id === face);
  // productDetailMode comes after the spread so that it wins over the mode of the sample theme. If
  // the sample has no builder, the spread adds nothing and only the mode is passed.
  const theme = resolvePremiumStorefrontTheme({
    ...designSampleStore(style).builder?.theme,
    productDetailMode: "modal",
  });
  // Both components take the same props. Switching between the catalog and a premium style changes
  // the component type, so React mounts the detail anew, while a change between two premium styles
  // keeps it mounted.
  const Detail = style ? PremiumProductDetail : PublicProductDetailSheet;
  // Resets the choice and the photo together with the name. Without that, photo index 9 of "Diez
  // fotos" would carry over to a product with a single photo. Closing clears only the name, since
  // the next opening resets the rest.
  const open = (next: string) => {
    setName(next);
    setSelection(NOTHING);
    setPhotoIndex(0);
  };
  const product = products[name] ?? null;
  // At least 1, because the remainder of a division by zero is NaN. onMovePhoto adds the count
  // before taking the remainder, so stepping back from the first of ten photos gives (0 - 1 + 10)
  // % 10 = 9, and a single photo stays at 0.
  const photoCount = (product?.images.length ?? 0) || 1;
  return (
    <Section title="Un producto abierto">
      <div className="flex flex-wrap items-center gap-3">
        {Object.entries(SWITCHES).map(([key, label]) => (
          <QuorviSwitch
            key={key}
            label={label}
            checked={switches[key] ?? false}
            onChange={({ target }) => setSwitches({ ...switches, [key]: target.checked })}
          />
        ))}
        {Object.keys(products).map((kind) => (
          <QuorviSecondaryButton key={kind} onClick={() => open(kind)}>
            {kind}
          </QuorviSecondaryButton>
        ))}
        <QuorviSegmentedControl aria-label="Estilo" value={face} onChange={setFace} options={FACES} />
        <output aria-label="Agregado">{added}</output>
      </div>
      <StoreLook value={theme}>
        <Detail
          product={product}
          selection={selection}
          editorialMode={switches.editorialMode}
          restaurantMode={name === "Plato"}
          themeStyle={(style ? theme.rootStyle : COLOURS) as ProductDetailProps["themeStyle"]}
          photoIndex={photoIndex}
          photoAspectRatio="1:1"
          recommendedProducts={Object.values(products)}
          watermarkSettings={(switches.hasMark ? MARK : {}) as unknown as ProductDetailProps["watermarkSettings"]}
          showAllPaymentMethods
          showCashOnDelivery
          onClose={() => setName("")}
          onMovePhoto={(step) => setPhotoIndex((photoIndex + step + photoCount) % photoCount)}
          onPhotoIndexChange={setPhotoIndex}
          onVariantChange={(variantId) => setSelection({ ...selection, variantId })}
          onAddonToggle={(key, isChosen) => {
            // The key is removed first in both cases, so choosing an addon that is already chosen
            // cannot list it twice; it only moves to the end.
            const others = selection.addonIds.filter((id) => id !== key);
            setSelection({ ...selection, addonIds: isChosen ? [...others, key] : others });
          }}
          onAddToCart={
            switches.canOrder ? (item, _, quantity) => setAdded(`${quantity} × ${item.name || "Producto"}`) : undefined
          }
          onOpenRecommendedProduct={({ id }) => open(id)}
          onViewMoreProducts={() => setName("")}
        />
      </StoreLook>
    </Section>
  );
}

/** Returns the products by what is special about them. */
function inventKinds(): Record<string, StorefrontProduct> {
  // The model supplies every field that a kind leaves out. Without it no kind can be built, hence
  // the error instead of an empty list.
  const [model] = inventProducts(1);
  if (!model) throw new Error("no-product");
  // The merge is shallow: a nested value such as restaurantMenu replaces that of the model as a
  // whole.
  const make = (fields: Partial<StorefrontProduct>): StorefrontProduct => ({ ...model, ...fields });
  // Addons take photos 1 and 2, the small variant 3 and 4, and the medium one 5, so a picture
  // tells which choice brought it up.
  const photos = drawPhotos(10);
  const [tall = ""] = drawPhotos(1, 600, 900);
  const addon = (id: string, name: string, price: number, images: string[] = []) => ({ id, name, price, images });
  const variant = (id: string, name: string, price: number, stock: number, images: string[] = []) => ({
    id,
    name,
    price,
    stock,
    images,
  });
  // Shared by "Adiciones" and "Plato". They cover an addon with two photos, a long name without
  // photos and a price of zero.
  const addons = [
    addon("queso", "Queso campesino", 2_500, photos.slice(1, 3)),
    addon("arequipe", "Arequipe de la casa con coco rallado y nueces", 3_000),
    addon("bolsa", "Empaque para regalo", 0),
  ];
  // Ends with a space so that repeated copies do not run together.
  const words = "Grano seleccionado a mano en las montañas de Nariño, tostado cada semana y molido al gusto. ";
  // The keys serve as button labels and, further down, as ids and slugs. "Plato" is also compared
  // by name in the component to turn on restaurantMode, so rename both together. The amounts of
  // "Oferta" agree: 10,000 less 1,500 is 8,500, a saving of 15 percent. The variants have 4, 1 and
  // 0 in stock.
  const kinds = {
    "Una foto": make({ images: [tall], image: tall, thumbnail: tall }),
    "Diez fotos": make({ images: photos, image: photos[0], thumbnail: "" }),
    "Sin fotos": make({ images: [], image: "", thumbnail: "", description: "<p>&nbsp;</p>", stock: 0 }),
    Variantes: make({
      variants: [
        variant("s", "Pequeña", 18_000, 4, photos.slice(3, 5)),
        variant("m", "Mediana, con tapa de madera y cuchara", 24_000, 1, photos.slice(5, 6)),
        variant("l", "Grande", 32_000, 0),
      ],
    }),
    Adiciones: make({ addons, allowMultipleAddons: true }),
    Plato: make({
      name: "Bandeja paisa",
      price: 21_000,
      madeToOrder: true,
      allowSaleWithoutStock: true,
      addons,
      restaurantMenu: {
        prepMinutes: 25,
        dietaryTags: ["Sin lactosa"],
        allergens: ["Huevo", "Maní"],
        comboItems: [{ productId: "jugo", quantity: 1, label: "Jugo natural" }],
        modifierMinimum: 2,
        modifierMaximum: 3,
      },
    }),
    Oferta: make({
      price: 10_000,
      promotionPresentation: {
        price: 8_500,
        regularPrice: 10_000,
        savings: 1_500,
        percentage: 15,
        badge: "Oferta -15%",
      },
    }),
    "Texto largo": make({
      name: `Café de origen ${"especial ".repeat(12)}supercalifragilisticoespialidoso`,
      price: 128_450_000,
      description: `<h2>Origen</h2><p>${words.repeat(12)}</p><ul><li>${words}</li><li>${words}</li></ul>`.repeat(3),
    }),
  };
  // Id and slug come after the spread because all kinds would otherwise share those of the model.
  // With id equal to the key, onOpenRecommendedProduct can hand the id straight to open.
  return Object.fromEntries(
    Object.entries(kinds).map(([kind, product]) => [kind, { ...product, id: kind, slug: kind }]),
  );
}
