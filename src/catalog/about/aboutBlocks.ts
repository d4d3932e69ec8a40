import { type Fields, toFields } from "../../core/rules/cloudValues";
import { sanitizeAllowedHtml } from "../../core/rules/richText/sanitizeRichText";
import { asArray, firstText, toText } from "../../core/rules/text";

/** A block of the page about a store, with photos or a text. */
export type CatalogAboutBlock = AboutImageBlock | AboutTextBlock;

export interface AboutImageBlock {
  id: string;
  type: "image";
  /** The first of the images, for earlier versions. */
  src: string;
  images: string[];
  frame: AboutBlockFrame;
  /** The height in pixels. 0 if the frame's shape decides. */
  height?: number;
  alt: string;
}

interface AboutTextBlock {
  id: string;
  type: "text";
  content: string;
}

interface AboutOptions {
  /**
   * The most images in each block. For photos from before there were blocks, the limit applies to all of them together.
   */
  imageLimit?: number;
}

/**
 * Reads the blocks from a store's record. A block without an id gets one from its place, so that it stays the same each
 * time.
 */
export function buildCatalogAboutBlocks(store: Fields, { imageLimit }: AboutOptions = {}): CatalogAboutBlock[] {
  const blocks = asArray(store.catalogAboutBlocks).flatMap(
    (block, index) => normalizeAboutBlock(toFields(block), `about-block-${index}`, imageLimit) ?? [],
  );
  return blocks.length ? blocks : buildFromOlderFields(store, imageLimit);
}

/** Builds the blocks for an older record, which has one text and a list of photos. */
function buildFromOlderFields(
  { catalogAboutPhotos, catalogAboutDescription }: Fields,
  imageLimit: number | undefined,
): CatalogAboutBlock[] {
  const photos = asArray(catalogAboutPhotos).map((photo) => toText(photo).trim());
  const shown = photos.filter(Boolean).slice(0, imageLimit);
  const images = shown.map((photo, index): AboutImageBlock => {
    return { id: `about-photo-${index}`, type: "image", src: photo, images: [photo], frame: "square", alt: "" };
  });
  const text = normalizeAboutBlock({ type: "text", content: catalogAboutDescription }, "about-text-main");
  return text ? [...images, text] : images;
}

/** The shapes to which photos can be cropped. */
export const ABOUT_BLOCK_FRAMES = [
  { value: "square", label: "Cuadrado", aspectRatio: "1 / 1" },
  { value: "portrait", label: "Vertical", aspectRatio: "4 / 5" },
  { value: "wide", label: "Panoramico", aspectRatio: "16 / 9" },
  { value: "soft", label: "Editorial", aspectRatio: "4 / 3" },
] as const;

type AboutBlockFrame = (typeof ABOUT_BLOCK_FRAMES)[number]["value"];

export function normalizeAboutBlockFrame(value: unknown): AboutBlockFrame {
  return ABOUT_BLOCK_FRAMES.find((frame) => frame.value === value)?.value ?? "square";
}

/** Returns the style for a photo's shape. A height that the store has chosen replaces the frame's own shape. */
export function getAboutBlockFrameShape({ frame, height }: Partial<AboutImageBlock>) {
  const pixels = clampAboutBlockHeight(height);
  const name = normalizeAboutBlockFrame(frame);
  return pixels
    ? { height: pixels }
    : { aspectRatio: ABOUT_BLOCK_FRAMES.find(({ value }) => value === name)?.aspectRatio };
}

/** Returns undefined for a block without content. */
function normalizeAboutBlock(block: Fields, idWithoutOne: string, imageLimit?: number): CatalogAboutBlock | undefined {
  const id = toText(block.id).trim() || idWithoutOne;
  if (block.type !== "image") {
    const written = firstText(block.content, block.text, block.html);
    return written ? { id, type: "text", content: sanitizeAllowedHtml(written) } : undefined;
  }
  const images = getAboutBlockImages(block).slice(0, imageLimit);
  const [src] = images;
  const frame = normalizeAboutBlockFrame(block.frame);
  return src
    ? {
        id,
        type: "image",
        src,
        images,
        frame,
        height: clampAboutBlockHeight(block.height),
        alt: toText(block.alt).trim(),
      }
    : undefined;
}

export function getAboutBlockImages({ src, image, url, images }: Fields): string[] {
  const addresses = [src, image, url, ...asArray(images)].map((address) => toText(address).trim());
  return [...new Set(addresses.filter(Boolean))];
}

const ABOUT_BLOCK_HEIGHT = { least: 180, most: 720 };

/** Limits a height. Returns 0 if the frame's shape decides. */
export function clampAboutBlockHeight(height: unknown): number {
  const pixels = Math.round(Number(height)) || 0;
  return pixels > 0 ? Math.min(ABOUT_BLOCK_HEIGHT.most, Math.max(ABOUT_BLOCK_HEIGHT.least, pixels)) : 0;
}

export function getAboutBlocksText(blocks: readonly CatalogAboutBlock[]): string {
  return blocks.flatMap((block) => (block.type === "text" ? block.content : [])).join("\n\n");
}

export function getAboutBlocksImageUrls(blocks: readonly CatalogAboutBlock[]): string[] {
  return blocks.flatMap((block) => (block.type === "image" ? block.images : []));
}

/** Replaces photos by their addresses after they were uploaded. */
export function replaceAboutBlocksImageUrls(
  blocks: readonly CatalogAboutBlock[],
  addresses: ReadonlyMap<string, string>,
): CatalogAboutBlock[] {
  return blocks.map((block) => {
    if (block.type !== "image") return block;
    const images = block.images.map((image) => addresses.get(image) ?? image);
    return { ...block, src: images[0] ?? block.src, images };
  });
}

/** Joins neighbouring blocks of photos into one gallery, which shows each photo once. */
export function mergeNeighbouringImages(blocks: readonly CatalogAboutBlock[]): CatalogAboutBlock[] {
  const merged: CatalogAboutBlock[] = [];
  for (const block of blocks) {
    const last = merged.at(-1);
    if (last?.type === "image" && block.type === "image") {
      const images = [...new Set([...last.images, ...block.images])];
      merged[merged.length - 1] = { ...last, src: images[0] ?? "", images, frame: "wide", height: 0 };
    } else {
      merged.push(block);
    }
  }
  return merged;
}
