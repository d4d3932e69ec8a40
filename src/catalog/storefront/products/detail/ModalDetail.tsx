/*
 * Puts the product into the shared modal, which receives the title, the theme and onClose. The
 * inner component gets the choice, the photo ratio and the add action from useOpenDetail and
 * shares them among the photos, the options, the dish facts and the buy bar. It is keyed by
 * product id, so its state starts afresh when another product opens in the same window.
 */
import { QuorviModal } from "../../../../ui/modal/QuorviModal";
import { RichTextView } from "../../../../ui/richText/RichTextView";
import { getProductDetailColumns, hasVisibleRichText } from "../../productDetailLayout";
import { PublicProductOptionsPicker } from "../ProductOptionsPicker";
import { BuyBar } from "./BuyBar";
import { DetailFoot } from "./DetailFoot";
import { DetailPhotos } from "./DetailPhotos";
import { DishInformation } from "./DishInformation";
import { type OpenDetailProps, useOpenDetail } from "./openDetail";

/** Shows the product in a window over the catalog. On a phone it fills the screen. */
export function ModalDetail(props: OpenDetailProps) {
  const { product, restaurantMode, themeStyle, onClose } = props;
  // The modal needs a title even for a product without a name.
  const title = product.name || (restaurantMode ? "Plato o bebida" : "Producto");
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title={title}
      maxWidth="sm:max-w-[72rem] lg:h-[min(90dvh,52rem)]!"
      mobileFull
      allowTouchScroll
      panelStyle={themeStyle}
      // On a wide screen the name stands beside the photo.
      headerClassName="lg:absolute lg:top-0 lg:right-0 lg:z-1 lg:border-0 lg:p-2"
      titleClassName="line-clamp-2 text-title lg:sr-only"
      bodyClassName="flex flex-col overflow-hidden! p-0!"
    >
      <Content key={product.id} {...props} title={title} />
    </QuorviModal>
  );
}

/**
 * On a phone, one column scrolls above the price. On a wide screen the photo stays on the left, and only the text
 * scrolls.
 */
function Content({ title, ...props }: OpenDetailProps & { title: string }) {
  const { product } = props;
  const { choice, photos, onAdd } = useOpenDetail(props);
  // From the lg breakpoint, the scrolling wrapper turns into "contents", so its children become
  // cells of this grid: the photo spans the three rows, with the name, the text and the buy bar
  // beside it. The middle row may shrink to 0, without which long text would stretch the grid
  // instead of scrolling. The visible name is hidden from screen readers, because the modal's own
  // title is still read out there.
  return (
    <div
      className="flex min-h-0 flex-1 flex-col lg:grid lg:grid-rows-[auto_minmax(0,1fr)_auto]"
      style={{ gridTemplateColumns: getProductDetailColumns(photos.frameRatio) }}
    >
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain lg:contents">
        <DetailPhotos
          {...props}
          {...photos}
          choice={choice}
          fillsPlace
          className="lg:row-span-3 lg:min-h-0 lg:border-line lg:border-r"
        />
        <p aria-hidden className="hidden pt-5 pr-16 pb-3 pl-5 font-semibold text-title lg:block">
          {title}
        </p>
        <div className="flex min-w-0 flex-col gap-5 p-4 lg:overflow-y-auto lg:overscroll-contain lg:px-5 lg:pt-0">
          {hasVisibleRichText(product.description) ? (
            <RichTextView text={product.description} />
          ) : (
            <p className="text-muted">Sin descripcion</p>
          )}
          <PublicProductOptionsPicker {...props} />
          <DishInformation product={product} modifiers={choice.modifiers} restaurantMode={props.restaurantMode} />
          <DetailFoot {...props} />
        </div>
      </div>
      <BuyBar {...props} choice={choice} onAdd={onAdd} className="border-line border-t px-4 py-3 lg:px-5" />
    </div>
  );
}
