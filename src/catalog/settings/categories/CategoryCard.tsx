/*
 * Draws one category of an editable list, with its handle, place, cover, texts and switch for
 * visibility. The card has no state hook: an edit leaves as a patch through `update` and shows
 * once the changed `category` comes back as a prop. The cover is either a collage of product
 * photos or, with `hasOwnCover`, a picture that is uploaded, adjusted and deleted in `OwnCover`,
 * which receives the card's props unchanged. Removing the category and handling image files are
 * left to the callbacks.
 */
import { GripVertical, ImagePlus, Trash2, X } from "lucide-react";
import type { ChangeEvent } from "react";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { RowButton } from "../../../ui/controls/RowButton";
import type { ReorderHandleProps } from "../../../ui/gestures/touchReorderOptions";
import { CategoryImageCollage } from "../../photos/CategoryImageCollage";

interface CategoryCardProps {
  category: CatalogCategory;
  /** The place in the list, starting at 0. */
  place: number;
  /** The photos of its products. */
  photos: readonly string[];
  /** True for a category that was just added. It stands below all others, so the focus moves to its name. */
  isNew: boolean;
  /**
   * Chooses the kind of cover, not whether a picture exists. When it is true and `imageUrl` is
   * empty, the card offers an upload and doesn't fall back to the collage.
   */
  hasOwnCover: boolean;
  /**
   * Spread after the handle button's own attributes, so a property of the same name in here wins.
   */
  handleProps: ReorderHandleProps;
  /**
   * Receives just the fields that changed, such as `{ name }`. The caller has to merge them into
   * the category, not replace it.
   */
  update: (patch: Partial<CatalogCategory>) => void;
  remove: () => void;
  /**
   * Gets the change event of the file input itself, so the caller reads the chosen file from its
   * target.
   */
  uploadCover: (event: ChangeEvent<HTMLInputElement>) => void;
  editCover: () => void;
}

/** The number of covers that are loaded at once. Those further down are loaded when they become visible. */
const COVERS_IN_SIGHT = 4;

/**
 * Without an own cover, product photos go before `imageUrl`. With photos ["a"] and `imageUrl` "b"
 * the collage gets ["a"], with no photos it gets ["b"], and with neither it gets the empty list.
 * Places 0 to 3 load with priority, and place 4 is the first without it.
 */
export function CategoryCard(props: CategoryCardProps) {
  const { category, place, photos, isNew, hasOwnCover, handleProps, update, remove } = props;
  // For a new category, focusing the name also selects it, so the first typed letter replaces the
  // suggested name. For other categories the cursor stays where it was put.
  const { name, description, imageUrl } = category;
  // The checkbox at the bottom stands for two fields. It is ticked when both `active` and
  // `visibleInCatalog` are true, and a click writes the same value to both. A category that is
  // active but not visible therefore appears unticked, and one click makes both true.
  return (
    <div className="flex flex-col gap-2 rounded-card border border-line bg-surface p-3">
      <div className="-mx-2 flex items-center gap-1">
        <RowButton icon={GripVertical} name={`Mover ${name}`} title="Arrastra para ordenar" {...handleProps} />
        <QuorviStatusBadge label={`Orden ${place + 1}`} className="mr-auto tabular-nums" />
        <RowButton icon={Trash2} name={`Eliminar ${name}`} onClick={remove} />
      </div>
      <div className="flex gap-3">
        <div className="size-24 shrink-0">
          {hasOwnCover ? (
            <OwnCover {...props} />
          ) : (
            <span className="block size-full overflow-hidden rounded-control">
              <CategoryImageCollage
                images={photos.length || !imageUrl ? photos : [imageUrl]}
                priority={place < COVERS_IN_SIGHT}
              />
            </span>
          )}
        </div>
        <div className="flex min-w-0 flex-1 flex-col gap-2">
          <input
            aria-label="Nombre de categoria"
            placeholder="Nombre de categoria"
            maxLength={80}
            value={name}
            // biome-ignore lint/a11y/noAutofocus: whoever adds a category goes on to name it
            autoFocus={isNew}
            onFocus={({ target }) => isNew && target.select()}
            onChange={({ target }) => update({ name: target.value })}
            // The card may be part of a form, which Enter would submit.
            onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
            className={FIELD_STYLE}
          />
          <QuorviBufferedTextarea
            aria-label={`Descripcion de ${name}`}
            placeholder="Descripcion corta"
            rows={2}
            maxLength={160}
            value={description}
            onChange={({ target }) => update({ description: target.value })}
          />
        </div>
      </div>
      <QuorviCheckbox
        label="Activa"
        checked={category.active && category.visibleInCatalog}
        onChange={({ target }) => update({ active: target.checked, visibleInCatalog: target.checked })}
      />
    </div>
  );
}

/**
 * Shows either an upload field or the chosen cover, depending on whether `imageUrl` is empty.
 * Deleting the cover thus leads back to the upload field.
 */
function OwnCover({ category, uploadCover, editCover, update }: CategoryCardProps) {
  // The name can be empty while it is being retyped, and the labels for screen readers still need
  // a word.
  const name = category.name || "categoria";
  // The label wraps the file input, so a click anywhere in the square opens the file picker. The
  // input is hidden visually but stays in the page, which keeps it reachable by keyboard and lets
  // the label show its focus.
  if (!category.imageUrl) {
    return (
      <label className="grid size-full cursor-pointer place-content-center justify-items-center gap-1 rounded-control border border-muted border-dashed text-muted text-small focus-within:outline-2 focus-within:outline-ink hover:text-ink">
        <ImagePlus size={21} strokeWidth={1.8} aria-hidden />
        Portada
        <input
          type="file"
          accept="image/*"
          aria-label={`Portada de ${name}`}
          onChange={uploadCover}
          className="sr-only"
        />
      </label>
    );
  }
  // The delete button lies over the picture as a sibling, since HTML doesn't allow a button inside
  // a button. Its patch clears `imageUrl` and `imageAsset` together, so that no asset remains for
  // a cover that is gone.
  return (
    <div className="relative size-full">
      <button
        type="button"
        aria-label={`Ajustar portada de ${name}`}
        onClick={editCover}
        className="block size-full overflow-hidden rounded-control"
      >
        <CategoryImageCollage images={[category.imageUrl]} priority />
      </button>
      <button
        type="button"
        title="Borrar portada"
        aria-label={`Borrar portada de ${name}`}
        onClick={() => update({ imageUrl: "", imageAsset: undefined })}
        className="absolute -top-2 -right-2 grid size-9 place-items-center rounded-full border border-line bg-surface text-muted hover:text-bad"
      >
        <X size={16} aria-hidden />
      </button>
    </div>
  );
}
