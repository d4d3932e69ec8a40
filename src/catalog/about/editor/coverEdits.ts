import { drawRandomCharacters } from "../../../core/rules/codes";
import { hasRichTextContent } from "../../../core/rules/richText/sanitizeRichText";
import { type AboutImageBlock, type CatalogAboutBlock, clampAboutBlockHeight } from "../aboutBlocks";

/**
 * The blocks of the page about a store, for the edits below. Until they are saved, photos are texts of up to two
 * megabytes, so they are passed on as they are and never serialized.
 */
export type Cover = readonly CatalogAboutBlock[];

export const MOST_BLOCK_IMAGES = 8;
export const USUAL_BLOCK_HEIGHT = 320;

const NEW_SECTION = '<p style="text-align: left;">Nueva seccion</p>';

export const createAboutBlockId = () => `about-${Date.now().toString(36)}-${drawRandomCharacters(6)}`;

export function addTextBlock(cover: Cover): Cover {
  return [...cover, { id: createAboutBlockId(), type: "text", content: NEW_SECTION }];
}

export function addImageBlock(cover: Cover, id: string, photo: string): Cover {
  const look = { frame: "square", height: USUAL_BLOCK_HEIGHT, alt: "" } as const;
  return [...cover, { id, type: "image", src: photo, images: [photo], ...look }];
}

export function changeBlock(cover: Cover, id: string, patch: Partial<CatalogAboutBlock>): Cover {
  return cover.map((block) => (block.id === id ? ({ ...block, ...patch } as CatalogAboutBlock) : block));
}

export function moveBlock(cover: Cover, id: string, step: -1 | 1): Cover {
  const place = cover.findIndex((block) => block.id === id);
  const block = cover[place];
  return block && cover[place + step] ? cover.toSpliced(place, 1).toSpliced(place + step, 0, block) : cover;
}

export function removeBlock(cover: Cover, id: string): Cover {
  return cover.filter((block) => block.id !== id);
}

/** Changes the photos of a block. Without any photo left, the block is removed, because it would show nothing. */
export function changePhotos(
  cover: Cover,
  id: string,
  change: (photos: readonly string[]) => readonly string[],
): Cover {
  return cover.flatMap((block) => {
    if (block.id !== id || block.type !== "image") return block;
    const images = change(block.images).slice(0, MOST_BLOCK_IMAGES);
    const [src] = images;
    return src ? { ...block, src, images } : [];
  });
}

/** Changes a block's height. If only the frame decides its shape, the default height is the starting point. */
export function stepHeight({ height }: AboutImageBlock, pixels: number): number {
  return clampAboutBlockHeight((clampAboutBlockHeight(height) || USUAL_BLOCK_HEIGHT) + pixels);
}

/**
 * Returns the blocks as the store saves them, without empty texts. The editor still shows those, so that they can be
 * written again.
 */
export function getFilledBlocks(cover: Cover): CatalogAboutBlock[] {
  return cover.flatMap((block) => {
    if (block.type === "image") return { ...block, alt: block.alt.trim() };
    return hasRichTextContent(block.content) ? block : [];
  });
}
