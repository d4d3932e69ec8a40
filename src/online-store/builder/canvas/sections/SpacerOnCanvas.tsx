/*
 * Draws the storefront's own empty space and, outside the preview, lays a hatched label with its
 * height over it.
 */
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { EmptySpace } from "../../../storefront/builderSections/Spacing";
import type { CanvasContentsProps } from "./canvasContents";

/**
 * Stripes of 6px and gaps of 8px, so the pattern repeats every 14px.
 */
const HATCH = "bg-[repeating-linear-gradient(135deg,rgb(107_114_128/14%)_0_6px,transparent_6px_14px)]";

/** Marks an empty space, which nobody could see or select otherwise. */
export function SpacerOnCanvas({ section, store, isPreview }: CanvasContentsProps) {
  const { id, settings } = section as PremiumBuilderSection<"spacer">;
  // The label is positioned absolutely and so adds no height of its own, but it needs a positioned
  // ancestor to bound it.
  return (
    <>
      <EmptySpace id={id} settings={settings} store={store} />
      {!isPreview && (
        <p className={`absolute inset-0 grid place-items-center overflow-hidden text-gray-950/70 text-small ${HATCH}`}>
          Espacio {settings.height}px
        </p>
      )}
    </>
  );
}
