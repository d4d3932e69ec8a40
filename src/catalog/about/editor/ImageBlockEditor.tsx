/*
 * Edits one image block: its photos, frame, height and alternative text. Nothing is kept here
 * except the height being typed, since each control sends a patch or a new list of photos to the
 * cover through `edit`, and the result comes back as the `block` prop. Photos go through
 * changePhotos, which keeps `src` equal to the first photo and removes the block with its last
 * one. The large preview and the tiles open the same photo editor, and the height can be set by
 * steps or as an exact number.
 */
import { ChevronsDownUp, ChevronsUpDown, ImagePlus } from "lucide-react";
import { PhotoTile } from "../../../inventory/editor/photos/PhotoTile";
import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { RowButton } from "../../../ui/controls/RowButton";
import { useTypedText } from "../../../ui/controls/useTypedText";
import {
  ABOUT_BLOCK_FRAMES,
  type AboutImageBlock,
  clampAboutBlockHeight,
  getAboutBlockFrameShape,
} from "../aboutBlocks";
import { changeBlock, changePhotos, MOST_BLOCK_IMAGES, stepHeight, USUAL_BLOCK_HEIGHT } from "./coverEdits";
import { PhotosInput } from "./PhotosInput";
import type { BlockEditing } from "./useCoverEditor";

/**
 * Pixels per press of a height button. A block at 320 goes to 344 or 296.
 */
const HEIGHT_STEP = 24;

interface ImageBlockEditorProps extends BlockEditing {
  block: AboutImageBlock;
}

/** The editor for the photos of one block, and for the shape in which buyers see them. */
export function ImageBlockEditor(props: ImageBlockEditorProps) {
  const { block, edit } = props;
  // Merges a patch into the block as it is when the edit runs. It isn't meant for `images`,
  // because `changeBlock` would leave `src` at the former first photo.
  const change = (patch: Partial<AboutImageBlock>) => edit((cover) => changeBlock(cover, block.id, patch));
  return (
    <div className="grid gap-4 md:grid-cols-2 md:items-start">
      <MainFrame {...props} change={change} />
      <div className="flex min-w-0 flex-col gap-4">
        <PhotoGrid {...props} />
        <QuorviSegmentedControl
          label="Marco de recorte"
          value={block.frame}
          // The height is reset, because a fixed one would hide the effect of the frame.
          onChange={(frame) => change({ frame, height: 0 })}
          options={ABOUT_BLOCK_FRAMES}
        />
        <HeightField height={block.height} onChange={(height) => change({ height })} />
        <QuorviTextField
          aria-label="Texto alternativo"
          placeholder="Texto alternativo opcional"
          value={block.alt}
          onChange={({ target }) => change({ alt: target.value })}
        />
      </div>
    </div>
  );
}

type ChangeBlock = (patch: Partial<AboutImageBlock>) => void;

/**
 * Previews the block in its real shape, with the first photo, which is why a click adjusts index
 * 0. The counter ignores the pointer, so that a click on it still reaches the button below.
 */
function MainFrame(props: ImageBlockEditorProps & { change: ChangeBlock }) {
  const { block, change } = props;
  // A height of 0 means that the frame decides the shape, so the first step starts from the usual
  // 320 and gives 344. At the limits the result is cut: 710 plus 24 gives 720, and 180 minus 24
  // stays 180.
  const step = (pixels: number) => change({ height: stepHeight(block, pixels) });
  return (
    <div
      className="relative w-full max-w-[26rem] justify-self-center overflow-hidden rounded-card border border-line"
      style={getAboutBlockFrameShape(block)}
    >
      <button
        type="button"
        title="Toca para ajustar la imagen"
        aria-label="Ajustar imagen de portada"
        onClick={() => adjustPhoto(props, 0)}
        className="block size-full"
      >
        <InventoryMediaImage product={{}} src={block.src} alt="" loading="eager" className="size-full" />
      </button>
      <span className="pointer-events-none absolute top-2 left-2 rounded-full bg-ink px-2.5 py-1 text-app text-caption tabular-nums">
        {`${block.images.length} / ${MOST_BLOCK_IMAGES} imagenes`}
      </span>
      <fieldset
        aria-label="Alto"
        className="absolute right-2 bottom-2 flex items-center rounded-control border border-line bg-surface pl-3 text-small"
      >
        <span aria-hidden className="pr-1">
          Alto
        </span>
        <RowButton icon={ChevronsDownUp} name="Acortar contenedor" onClick={() => step(-HEIGHT_STEP)} />
        <RowButton icon={ChevronsUpDown} name="Alargar contenedor" onClick={() => step(HEIGHT_STEP)} />
      </fieldset>
    </div>
  );
}

/**
 * Shows the photos as tiles, followed by an input as long as there is room. Removing the first
 * tile makes the next photo the main one.
 */
function PhotoGrid(props: ImageBlockEditorProps) {
  const { block, edit, readPhotos, isReading } = props;
  // With six photos there is room for two, so `readPhotos` takes only the first two of the chosen
  // files. At zero the input disappears.
  const room = MOST_BLOCK_IMAGES - block.images.length;
  return (
    <div className="grid grid-cols-4 gap-2">
      {block.images.map((photo, index) => (
        <PhotoTile
          // biome-ignore lint/suspicious/noArrayIndexKey: a photo is a text of megabytes until it is saved
          key={index}
          src={photo}
          place={index + 1}
          label="Ajustar imagen"
          removeLabel="Quitar imagen"
          photoAspectRatio="1:1"
          adjust={() => adjustPhoto(props, index)}
          remove={() => edit((cover) => changePhotos(cover, block.id, (present) => present.toSpliced(index, 1)))}
        />
      ))}
      {room > 0 && (
        <PhotosInput
          disabled={isReading}
          onChoose={(files) => readPhotos(files, room, block.id)}
          className="grid aspect-square place-items-center rounded-control border-dashed text-muted"
        >
          <ImagePlus size={21} aria-hidden />
          <span className="sr-only">Agregar imágenes</span>
        </PhotosInput>
      )}
    </div>
  );
}

/**
 * Opens the photo editor for one photo and puts the result in the same place. The place must still
 * exist by then, because `with` throws a RangeError for an index outside the list. Photos that
 * finish reading meanwhile are added at the end, so they don't shift it.
 */
function adjustPhoto({ block, edit, adjustPhoto: adjust }: ImageBlockEditorProps, index: number): void {
  // Starts from the present photos instead of `block.images`, which may be outdated once the
  // adjusting is done.
  const place = (adjusted: string) =>
    edit((cover) => changePhotos(cover, block.id, (photos) => photos.with(index, adjusted)));
  // An empty result is ignored, so the photo stays as it was.
  adjust(block.images[index] ?? block.src, (adjusted) => adjusted && place(adjusted));
}

interface HeightFieldProps {
  height: number | undefined;
  onChange: (height: number) => void;
}

/** The height is limited only when the field is left. While typing 400, the first 4 isn't a valid height yet. */
function HeightField({ height, onChange }: HeightFieldProps) {
  // This is 0 while the frame decides the shape. The field then shows 320, the height from which
  // the step buttons start, although the block has no height of its own. An emptied field stays
  // empty while typing, because `??` doesn't replace an empty text.
  const pixels = clampAboutBlockHeight(height);
  const { typed, type, leave } = useTypedText({ value: pixels, read: clampAboutBlockHeight, onChange });
  return (
    <QuorviNumberField
      label="Alto exacto del contenedor"
      value={typed ?? (pixels || USUAL_BLOCK_HEIGHT)}
      onChange={({ target }) => type(target.value)}
      onBlur={leave}
    />
  );
}
