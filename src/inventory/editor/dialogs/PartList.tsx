/*
 * Draws parts of a product as rows that can be dragged, edited, photographed and removed. PartList
 * gives the ids to the drag hook, which returns the order to show, and each row looks up its part
 * by id. Nothing is stored here: the buttons and the drag report ids to the caller, which changes
 * the list and passes new parts down.
 */
import { GripVertical, ImagePlus, Pencil, Trash2 } from "lucide-react";
import { getInventoryThumbnailUrl } from "../../../goods/model/productPhotos";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import type { ReorderHandleProps } from "../../../ui/gestures/touchReorderOptions";
import { useDraggedOrder } from "../../../ui/gestures/useDraggedOrder";
import { LongList } from "../../../ui/longList/LongList";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { PhotographedProduct } from "../../media/mediaDescriptor";

/** A variant or an add-on, as its row shows it. */
export interface ListedPart {
  /** The key by which the product knows the part. */
  id: string;
  /**
   * Used in the labels that screen readers announce, so that the buttons of different rows can be
   * told apart. The row itself shows the title.
   */
  name: string;
  title: string;
  /**
   * The second line of the row. It's also part of what the edit button announces.
   */
  detail: string;
  /** The first photo, if there is any. */
  photo: string | undefined;
}

/**
 * What every row needs in the same form. PartList passes it on untouched.
 */
interface RowSettings {
  /** The labels of the buttons. */
  texts: Record<"drag" | "edit" | "photos" | "remove", string>;
  /** The stored product to which the parts belong. It knows the small copies of their photos. */
  product?: PhotographedProduct;
  /**
   * CSS classes that give the photo its proportions. The row sets the height itself.
   */
  photoShape: string;
  edit: (id: string) => void;
  showPhotos: (id: string) => void;
  remove: (id: string) => void;
}

interface PartListProps extends RowSettings {
  listId: string;
  parts: readonly ListedPart[];
  /**
   * Gets the ids in their new order. The caller has to sort its own list by them, or the parts
   * keep their old order.
   */
  arrange: (ids: string[]) => void;
}

/** Lists a product's variants or add-ons in the order in which they are offered. */
export function PartList({ listId, parts, arrange, ...settings }: PartListProps) {
  // The ids must be unique. If two parts shared one, the later would replace the earlier in this
  // map and both rows would show it.
  const partsById = new Map(parts.map((part) => [part.id, part]));
  // The hook's ids, and not the parts, set the order on the screen, so rows can move during a drag
  // before the caller's list changes.
  const { ids, draggingId, getItemProps, getHandleProps } = useDraggedOrder({
    listId,
    ids: parts.map(({ id }) => id),
    arrange,
  });
  // A row is h-16, so the minimum height of min-h-32 fits exactly two rows and min-h-16 fits one.
  // With two or more parts there is always room for a drag.
  return (
    <LongList
      items={ids}
      readKey={(id) => id}
      reorderId={listId}
      getItemProps={getItemProps}
      heldKey={draggingId}
      showsAdded
      className={`rounded-card border border-line ${parts.length > 1 ? "min-h-32" : "min-h-16"}`}
    >
      {(id) => {
        // The order and the parts come from different places, so an id may have no part, for
        // example just after a removal. Such an id draws nothing.
        const part = partsById.get(id);
        return part && <PartRow {...settings} part={part} handleProps={getHandleProps(id)} />;
      }}
    </LongList>
  );
}

interface PartRowProps extends RowSettings {
  part: ListedPart;
  /**
   * Goes on the grip button only, so the rest of the row stays free for clicks and scrolling.
   */
  handleProps: ReorderHandleProps;
}

/** All rows are equally high, however long the names are. */
function PartRow({ part, texts, product = {}, photoShape, edit, showPhotos, remove, handleProps }: PartRowProps) {
  const { id, name, title, detail, photo } = part;
  const button = "grid shrink-0 place-items-center text-muted hover:text-ink";
  return (
    <div className="flex h-16 items-center border-line border-b bg-surface">
      <button
        type="button"
        title={texts.drag}
        aria-label={`${texts.drag} ${name}`}
        {...handleProps}
        className={`${button} h-16 w-8`}
      >
        <GripVertical size={18} aria-hidden />
      </button>
      <button
        type="button"
        title={texts.photos}
        aria-label={`${texts.photos} ${name}`}
        onClick={() => showPhotos(id)}
        className={`${button} size-11`}
      >
        {photo ? (
          <InventoryMediaImage
            product={product}
            src={getInventoryThumbnailUrl(product, photo)}
            className={`h-11 ${photoShape}`}
          />
        ) : (
          <ImagePlus size={19} strokeWidth={1.8} aria-hidden />
        )}
      </button>
      <button
        type="button"
        title={texts.edit}
        aria-label={nameWithValues(`${texts.edit} ${name}`, detail)}
        onClick={() => edit(id)}
        className="flex h-16 min-w-0 flex-1 items-center gap-1 pl-2 text-left hover:bg-surface-2"
      >
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{title}</span>
          <span className="block truncate text-muted text-small tabular-nums">{detail}</span>
        </span>
        <Pencil size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
      <button
        type="button"
        title={texts.remove}
        aria-label={`${texts.remove} ${name}`}
        onClick={() => remove(id)}
        className={`${button} size-11 hover:text-bad`}
      >
        <Trash2 size={18} aria-hidden />
      </button>
    </div>
  );
}
