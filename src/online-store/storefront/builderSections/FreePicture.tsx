/*
 * Shows a single picture with an optional caption, in a chosen width and alignment. Without a
 * picture of its own it uses the store's cover, and without either it renders nothing.
 */
import { StoreSection } from "../sections/StoreSection";
import type { SectionProps } from "../storefrontProps";
import { SectionPicture } from "./SectionPicture";

/**
 * The exclamation marks make the padding of "full" win over other classes, so the picture reaches
 * the edges.
 */
const WIDTHS = { narrow: "max-w-2xl", contained: "max-w-5xl", wide: "max-w-7xl", full: "max-w-none px-0! sm:px-0!" };
const SIDES = { left: "ml-0!", center: "", right: "mr-0!" };

export function FreePicture({ settings, store }: SectionProps<"image">) {
  const { width = "contained", alignment = "center", caption } = settings ?? {};
  // An empty address also falls back to the cover, hence || rather than ??.
  const imageUrl = settings?.imageUrl || store.brand.coverImageUrl;
  if (!imageUrl) return null;
  return (
    <StoreSection
      isElement
      widthClassName={`${WIDTHS[width]} ${SIDES[alignment]}`}
      data-premium-builder-public-element="image"
    >
      <figure>
        <SectionPicture
          settings={settings}
          src={imageUrl}
          className={`aspect-16/10 ${width === "full" ? "" : "rounded-(--premium-radius)"}`}
        />
        {caption && <figcaption className="mt-3 px-4 text-center text-current/75 text-small">{caption}</figcaption>}
      </figure>
    </StoreSection>
  );
}
