/*
 * Lays the product out as a full panel that behaves like a modal dialog. The outer component owns
 * the panel and the ways to leave it, and the inner one reads the choice and arranges photos,
 * options, description and price. Back navigation, keys, swipes and the button "Volver" all end in
 * the same onClose, and the parent then has to stop rendering this component.
 */
import { ArrowLeft } from "lucide-react";
import { useRef } from "react";
import { useBackLayer } from "../../../../ui/backLayer/useBackLayer";
import { useHeldPage } from "../../../../ui/modal/useHeldPage";
import { useKeysInside } from "../../../../ui/modal/useKeysInside";
import { useSwipeToClose } from "../../../../ui/modal/useSwipeToClose";
import { RichTextView } from "../../../../ui/richText/RichTextView";
import { getProductDetailColumns, hasVisibleRichText } from "../../productDetailLayout";
import { PublicProductOptionsPicker } from "../ProductOptionsPicker";
import { BuyBar } from "./BuyBar";
import { DetailFoot } from "./DetailFoot";
import { DetailPhotos } from "./DetailPhotos";
import { type OpenDetailProps, useOpenDetail } from "./openDetail";

/** Shows the product as a page of its own, below the header of the editorial catalog. */
export function EditorialDetail(props: OpenDetailProps) {
  const { product, themeStyle, onClose } = props;
  const panel = useRef<HTMLDivElement>(null);
  // The layer is open for as long as this component is mounted, which is why isOpen is fixed.
  useBackLayer({
    id: "public-catalog-editorial-product",
    label: "Detalle editorial del producto",
    priority: 1_000,
    isOpen: true,
    hasAddress: true,
    close: onClose,
  });
  useHeldPage();
  useKeysInside(panel, onClose);
  // The last argument is the dataset form of the attribute data-public-product-detail-swipe-state
  // on the panel below. Rename both together.
  useSwipeToClose(panel, onClose, "publicProductDetailSwipeState");
  return (
    <div
      ref={panel}
      role="dialog"
      aria-modal="true"
      aria-label={product.name || "Producto"}
      tabIndex={-1}
      data-public-product-detail-style="editorial"
      data-public-product-detail-swipe-state="idle"
      className="quorvi-swipe-panel fixed inset-x-0 top-[5.6875rem] bottom-0 z-200 flex flex-col bg-app outline-none"
      style={themeStyle}
    >
      <Content key={product.id} {...props} />
    </div>
  );
}

/**
 * The parent renders this with the product's id as its key. Opening a recommended product
 * therefore mounts it anew, which resets the amount, the measured photo ratio and the enlarged
 * photo, while the panel and its hooks stay in place.
 */
function Content(props: OpenDetailProps) {
  const { product, onClose } = props;
  // The photos object carries the ratio and the callback that updates it. Once a photo is
  // measured, the new ratio changes both the frame and the column widths.
  const { choice, photos, onAdd } = useOpenDetail(props);
  // The buy bar lies outside the scrolling element, so it stays in view. The column template is
  // set at each width, but has an effect only from the lg breakpoint, where the container becomes
  // a grid.
  return (
    <>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div className="mx-auto flex max-w-6xl flex-col gap-8 px-4 pb-8">
          <div>
            <button
              type="button"
              aria-label="Volver al catálogo"
              onClick={onClose}
              className="-ml-2 flex min-h-11 items-center gap-1.5 rounded-control px-2 font-medium hover:bg-surface-2"
            >
              <ArrowLeft size={18} aria-hidden />
              Volver
            </button>
            <div
              className="flex flex-col gap-5 lg:grid lg:items-start lg:gap-0"
              style={{ gridTemplateColumns: getProductDetailColumns(photos.frameRatio) }}
            >
              <DetailPhotos {...props} {...photos} choice={choice} thumbnailPosition="left" />
              <div className="flex min-w-0 flex-col gap-5 lg:sticky lg:top-4 lg:pl-10">
                <div>
                  <p className="text-caption text-muted uppercase tracking-widest">Producto</p>
                  <h2 className="font-semibold text-title">{product.name}</h2>
                </div>
                <PublicProductOptionsPicker {...props} editorialMode />
                {hasVisibleRichText(product.description) ? (
                  <RichTextView text={product.description} />
                ) : (
                  <p className="text-muted">Sin descripción</p>
                )}
              </div>
            </div>
          </div>
          <DetailFoot {...props} />
        </div>
      </div>
      <div className="border-line border-t pb-(--quorvi-mobile-safe-bottom)">
        <BuyBar {...props} choice={choice} onAdd={onAdd} className="mx-auto max-w-6xl px-4 py-3" />
      </div>
    </>
  );
}
