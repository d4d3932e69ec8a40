/*
 * Shows the pictures of one found product as a row of buttons, or a placeholder icon if it has
 * none. Pressing a button only writes the picture and its page to `preview` in the shared store,
 * and `PhotoPreview` reads them from there.
 */
import { Image } from "lucide-react";
import { useMemo } from "react";
import { type CatalogImport, findItemPage } from "../catalogImport";
import { collectItemImages } from "../importImages";
import type { CatalogImportReviewItem } from "../importResult";
import { ResolvedImportImage } from "../ResolvedImportImage";

const FRAME = "size-20 shrink-0 overflow-hidden rounded-control border border-line bg-surface-2";

export function ItemPhotos({ panel, item }: { panel: CatalogImport; item: CatalogImportReviewItem }) {
  const { store, texts, resolver } = panel;
  // The picture itself is the React key below, so the collected list must not repeat one. It is
  // collected again when the item object is replaced.
  const images = useMemo(() => collectItemImages(item), [item]);
  // This reads the store without subscribing, so a later change of the state alone doesn't render
  // the pictures again.
  const sourcePageUrl = findItemPage(item, store.getState());
  return (
    <div>
      <div className="flex gap-2 overflow-x-auto">
        {images.map((image, index) => (
          <button
            key={image}
            type="button"
            aria-label={`Ver foto ${index + 1} de ${item.name || texts.photoAriaFallback}`}
            onClick={() => store.setState({ preview: { image, sourcePageUrl } })}
            className={`${FRAME} hover:border-ink`}
          >
            <ResolvedImportImage
              source={image}
              sourcePageUrl={sourcePageUrl}
              resolver={resolver}
              alt=""
              className="size-full"
            />
          </button>
        ))}
        {images.length === 0 && (
          <span className={`grid place-items-center text-muted ${FRAME}`}>
            <Image size={21} strokeWidth={1.7} aria-hidden />
          </span>
        )}
      </div>
      <p className="mt-1.5 text-caption text-muted">{texts.photosCopyHelp}</p>
    </div>
  );
}
