/*
 * Draws a section with the storefront's SectionContents and, outside the preview, adds a notice
 * when nothing came of it. EmptySection learns this from the DOM: it looks whether an element
 * stands before its own. It must therefore directly follow the contents, in a parent that has
 * nothing else in front of them.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { getPremiumSectionLabel, type PremiumPublicSection } from "../../../../store-design/builderSection";
import { SectionContents } from "../../../storefront/StorefrontBody";
import type { CanvasContentsProps } from "./canvasContents";

/** Draws a section as buyers see it. */
export function StoreOwnSection({ section, store, shop, isPreview }: CanvasContentsProps) {
  const { id, type, settings } = section;
  return (
    <>
      <SectionContents id={id} type={type} settings={settings} store={store} shop={shop} />
      {!isPreview && <EmptySection section={section} />}
    </>
  );
}

/** Shows the owner in one line where a section without contents will be. Buyers don't see such a section. */
function EmptySection({ section }: { section: PremiumPublicSection }) {
  const place = useRef<HTMLDivElement>(null);
  const [isEmpty, setIsEmpty] = useState(false);
  // Without a dependency list this runs after each render of EmptySection. It doesn't loop, since
  // setting an unchanged value ends the updates, and as a layout effect it corrects the notice
  // before the browser paints.
  useLayoutEffect(() => setIsEmpty(place.current?.previousElementSibling === null));
  return (
    <div ref={place} hidden={!isEmpty}>
      {isEmpty && (
        <div className="flex flex-wrap items-baseline justify-center gap-x-2 border border-current/40 border-dashed px-4 py-3 text-center text-small">
          <h2 className="font-semibold">{getPremiumSectionLabel(section)}</h2>
          <p>{describeAbsence(section)}</p>
        </div>
      )}
    </div>
  );
}

const FILLED_BY_STORE: readonly string[] = ["policies", "testimonials", "contact", "categories"];

const describeAbsence = ({ type }: PremiumPublicSection) =>
  FILLED_BY_STORE.includes(type)
    ? "Esta seccion usa el contenido configurado de la tienda."
    : "Sin contenido todavía: los compradores no la ven.";
