/*
 * Shows one product in a modal: its photos, description, figures and choices. The dialog picks a
 * set of labels by `restaurantMode` and passes the remaining props down to the parts, which take
 * what they need. Earnings and variants are both computed from the result of `readByMenu`, so they
 * rest on the same reading of the dish, while photos, codes and add-ons come from the product as
 * it was opened. The position in the gallery is the state that changes here, and it lives in
 * `usePhotoGallery`.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney } from "../../core/rules/money";
import { getProductBarcodeEntries, getVariantBarcodeEntries } from "../../core/rules/productCodes";
import { hasRichTextContent } from "../../core/rules/richText/sanitizeRichText";
import { type DishNotes, readByMenu } from "../../goods/menu/dishRecipe";
import { getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import { getInventoryThumbnailUrl, listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getVariantAvailableStock } from "../../goods/stock/availableStock";
import { isComponentStockEnabled } from "../../goods/stock/componentRecipes";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";
import { formatUnitAmount } from "../../goods/stock/productWeightPricing";
import { WholeText } from "../../ui/feedback/WholeText";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { RichTextView } from "../../ui/richText/RichTextView";
import { DownloadPhotosButton } from "../media/DownloadPhotosButton";
import { InventoryMediaImage } from "../media/InventoryMediaImage";
import type { PhotoDownloadShell } from "../media/photoDownload";
import { CatalogWatermarkOverlay } from "../media/watermark/CatalogWatermarkOverlay";
import { needsWatermarkOverlay } from "../media/watermark/watermarkPlacement";
import { usePhotoGallery } from "./photoGallery";

const shopTexts = {
  product: "Producto",
  label: "Detalle del producto",
  price: "Venta",
  margin: "Ganancia",
  variants: "Variables",
  addons: "Opcionales",
};

/**
 * The type `typeof shopTexts` forces both sets to have the same keys, so a label added for shops
 * doesn't compile until restaurants have one too.
 */
const restaurantTexts: typeof shopTexts = {
  product: "Plato o bebida",
  label: "Detalle del menú",
  price: "Precio",
  margin: "Margen estimado",
  variants: "Presentaciones",
  addons: "Adiciones y extras",
};

interface ProductDetailDialogProps extends PhotoDownloadShell, DishNotes {
  /** The product as it was when somebody opened it. */
  product: InventoryProduct;
  /**
   * Needed beside the product itself, because the menu reading and the total stock are worked out
   * with the help of other records.
   */
  inventory: readonly InventoryProduct[];
  /**
   * Decides whether cost and margin appear. Without it that block isn't rendered at all, so the
   * figures don't reach the page even in hidden form.
   */
  canEdit: boolean;
  photoAspectRatio: "1:1" | "3:4";
  onClose: () => void;
}

/** Shows a product as a customer may see it, and its cost to people who may know it. */
export default function ProductDetailDialog({ onClose, ...detail }: ProductDetailDialogProps) {
  // `detail` holds every prop except `onClose`. It goes whole to the gallery and the choices, and
  // serves the download button as its shell.
  const { product, inventory, restaurant, restaurantMode, canEdit } = detail;
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  return (
    <QuorviModal
      isOpen
      mobileFull
      allowTouchScroll
      title={product.name || texts.product}
      maxWidth="sm:max-w-3xl"
      backLayerId="inventory:item-detail"
      backLayerLabel={texts.label}
      backLayerPriority={820}
      onClose={onClose}
    >
      <div className="flex flex-col gap-4">
        <DownloadPhotosButton product={product} shell={detail} />
        <PhotoGallery {...detail} />
        {hasRichTextContent(product.description) ? (
          <RichTextView text={product.description} />
        ) : (
          <p className="text-muted">Sin descripción</p>
        )}
        {canEdit && <Earnings product={readByMenu(product, { restaurant, inventory })} texts={texts} />}
        <Choices {...detail} texts={texts} />
      </div>
    </QuorviModal>
  );
}

/**
 * Picked from the dialog's props, so these types follow when the dialog's own props change.
 */
type GalleryProps = Pick<ProductDetailDialogProps, "product" | "photoAspectRatio" | "catalogWatermark">;

function PhotoGallery({ product, photoAspectRatio, catalogWatermark }: GalleryProps) {
  const photos = listPhotos(product);
  // Arrows, thumbnails and swipes all change this one index: `showNext` moves by -1 or 1,
  // `setPhotoIndex` jumps to a position, and the `swipe` handlers are spread on the section. With
  // an empty photo list `photos[photoIndex]` is undefined, so the image gets no source. Arrows and
  // thumbnails appear from two photos on.
  const { photoIndex, setPhotoIndex, showNext, swipe } = usePhotoGallery(photos.length);
  const shape = photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square";
  // This governs the context menu alone. The overlay is rendered in either case and receives the
  // same setting.
  const isMarked = needsWatermarkOverlay({ catalogWatermark });
  return (
    <div className="flex flex-col items-center gap-2">
      <section
        aria-label={`Galeria de fotos de ${product.name || "producto"}`}
        data-quorvi-filter-swipe-ignore="true"
        data-quorvi-inventory-photo-swipe="true"
        className={`relative w-full max-w-96 touch-pan-y overflow-hidden rounded-card ${shape}`}
        // People who saved the picture itself would get it without the store's watermark.
        onContextMenu={isMarked ? (event) => event.preventDefault() : undefined}
        {...swipe}
      >
        <InventoryMediaImage
          key={photoIndex}
          product={product}
          src={photos[photoIndex]}
          imageIndex={photoIndex}
          mode="detail"
          loading="eager"
          fetchPriority="high"
          alt={product.name}
          iconSize={64}
          className="size-full *:object-contain"
        />
        <CatalogWatermarkOverlay settings={{ catalogWatermark }} />
        {photos.length > 1 && (
          <>
            <ArrowButton label="Foto anterior" className="left-2" onClick={() => showNext(-1)}>
              <ChevronLeft size={21} aria-hidden />
            </ArrowButton>
            <ArrowButton label="Foto siguiente" className="right-2" onClick={() => showNext(1)}>
              <ChevronRight size={21} aria-hidden />
            </ArrowButton>
          </>
        )}
      </section>
      {photos.length > 1 && (
        <div className="flex max-w-full gap-2 overflow-x-auto p-1">
          {photos.map((photo, index) => (
            <button
              key={photo}
              type="button"
              aria-label={`Ver foto ${index + 1}`}
              aria-pressed={index === photoIndex}
              onClick={() => setPhotoIndex(index)}
              className="rounded-control aria-pressed:outline-2 aria-pressed:outline-ink"
            >
              <InventoryMediaImage
                product={product}
                src={getInventoryThumbnailUrl(product, photo)}
                imageIndex={index}
                className={`h-16 ${shape}`}
              />
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

interface ArrowButtonProps {
  label: string;
  /**
   * Must place the button at the left or right side. The button itself sets just the vertical
   * centre.
   */
  className: string;
  onClick: () => void;
  children: ReactNode;
}

/**
 * The button is positioned absolutely, so it needs a positioned parent, here the `relative`
 * section of the gallery. The icons inside are hidden from screen readers, which leaves `label` as
 * the button's name.
 */
function ArrowButton({ label, className, onClick, children }: ArrowButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      onClick={onClick}
      className={`absolute top-1/2 grid size-11 -translate-y-1/2 place-items-center rounded-full border border-line bg-surface text-ink ${className}`}
    >
      {children}
    </button>
  );
}

type Texts = typeof shopTexts;

/**
 * Expects a product that has already gone through `readByMenu`, as the dialog does before
 * rendering it.
 */
function Earnings({ product, texts }: { product: InventoryProduct; texts: Texts }) {
  // A missing or unreadable amount becomes 0, since `Number` then gives NaN or 0 and both are
  // falsy. A cost of 0 counts as unknown from here on, not as free.
  const cost = Number(product.cost) || 0;
  const price = Number(product.price) || 0;
  // With a price of 10000 and a cost of 6000 the margin is 4000. With a cost of 0 the subtraction
  // would present the whole price as profit, so the margin reads "No disponible" instead.
  const figures = [
    { label: "Costo", value: cost > 0 ? formatUnitAmount(product, cost) : "Sin costo" },
    { label: texts.price, value: formatUnitAmount(product, price) },
    {
      label: texts.margin,
      value: cost > 0 ? formatUnitAmount(product, price - cost) : "No disponible",
      isGood: cost > 0,
    },
  ];
  return (
    <dl className="grid grid-cols-3 gap-2">
      {figures.map(({ label, value, isGood }) => (
        <div key={label} className="rounded-card border border-line px-3 py-2">
          <dt className="text-muted text-small">{label}</dt>
          <dd className={`@container font-semibold tabular-nums ${isGood ? "text-good" : ""}`}>
            <WholeText text={value} />
          </dd>
        </div>
      ))}
    </dl>
  );
}

type ChoicesProps = Pick<ProductDetailDialogProps, "product" | "inventory" | "restaurant" | "restaurantMode"> & {
  texts: Texts;
};

/** Lists the product's variants, codes and add-ons. */
function Choices({ product, inventory, restaurant, restaurantMode, texts }: ChoicesProps) {
  // In restaurant mode the empty list hides the whole section of codes, and with it the total
  // stock, which is its last row.
  const codes = restaurantMode ? [] : getProductBarcodeEntries(product);
  // Variants are read from `dish`. Codes, add-ons and the total stock keep using `product`.
  const dish = readByMenu(product, { restaurant, inventory });
  const variants = getSelectableVariants(dish).map((variant) => {
    // A size that is made of components has no units of its own.
    const isMade = isComponentStockEnabled(variant, dish.componentStockEnabled);
    // A variant with 5 units adds ": 5" in a shop and ": 5 disponibles" in a restaurant. One made
    // of components adds nothing.
    const units = isMade ? "" : `: ${getVariantAvailableStock(variant)}${restaurantMode ? " disponibles" : ""}`;
    const entries = restaurantMode ? [] : getVariantBarcodeEntries(variant);
    // Two codes A1 and B2 with 3 and 2 units become "A1:3, B2:2".
    const ownCodes = entries.map(({ code, quantity }) => `${code}:${quantity}`).join(", ");
    // An empty `ownCodes` yields itself in the `&&`, so no separator is left hanging. A variant M
    // with 5 units and the codes above reads "M: 5 · A1:3, B2:2".
    return { key: getVariantKey(variant), text: `${variant.name}${units}${ownCodes && ` · ${ownCodes}`}` };
  });
  // A product without add-ons gives an empty list here, not an error, and `Chips` then shows no
  // section.
  const addons = (product.addons ?? []).map((addon) => ({
    key: getAddonKey(addon),
    text: `${addon.name} +${formatMoney(getAddonPrice(addon))}`,
  }));
  // The total is appended to the codes as one more row, so it must stay last: the `last:` style is
  // what sets it in bold.
  return (
    <>
      <Chips title={texts.variants} chips={variants} />
      {codes.length > 0 && (
        <section>
          <h3 className="font-semibold">Códigos del producto</h3>
          <dl className="divide-y divide-line tabular-nums">
            {[...codes, { code: "Stock total", quantity: getEffectiveProductStock(product, inventory) }].map(
              ({ code, quantity }) => (
                <div key={code} className="flex justify-between gap-4 py-2 last:font-semibold">
                  <dt className="min-w-0 [overflow-wrap:anywhere]">{code}</dt>
                  <dd>{quantity}</dd>
                </div>
              ),
            )}
          </dl>
        </section>
      )}
      <Chips title={texts.addons} chips={addons} />
    </>
  );
}

/**
 * Serves both variants and add-ons. Each `key` must be unique within its list, because React tells
 * the chips apart by it.
 */
function Chips({ title, chips }: { title: string; chips: { key: string; text: string }[] }) {
  // Returns early so that no heading stands above an empty list.
  if (chips.length === 0) return null;
  return (
    <section>
      <h3 className="font-semibold">{title}</h3>
      <ul className="mt-2 flex flex-wrap gap-2">
        {chips.map(({ key, text }) => (
          <li key={key} className="rounded-full border border-line px-3 py-1 text-small tabular-nums">
            {text}
          </li>
        ))}
      </ul>
    </section>
  );
}
