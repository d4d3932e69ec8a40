/*
 * Draws the owner's free text in up to three parts, an eyebrow, a title and a paragraph, and
 * leaves out those that are empty. The store's style decides the classes of the words, the
 * settings their width and alignment.
 */
import { use } from "react";
import { StoreSection } from "../sections/StoreSection";
import { sectionLooks } from "../sections/sectionLooks";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";

const WIDTHS = { narrow: "max-w-2xl", contained: "max-w-4xl" };
/**
 * Aligning text moves only its lines, so the automatic margins also move child blocks that are
 * narrower than the section.
 */
const SIDES = { left: "text-left", center: "text-center *:mx-auto", right: "text-right *:ml-auto" };

/** A text of the owner's, with their settings. */
export function FreeText({ settings }: SectionProps<"text">) {
  const { eyebrow = "", title = "", text = "", width = "contained", alignment = "left" } = settings ?? {};
  if (!eyebrow && !title && !text) return null;
  // React allows `use` after an early return, unlike other hooks.
  const { storefrontStyle, sectionWidthClassName } = use(StoreLook);
  const look = sectionLooks[storefrontStyle];
  // A wide text begins at the same left edge as the sections around it.
  const widthClassName = width === "wide" ? sectionWidthClassName : WIDTHS[width];
  return (
    <StoreSection
      isElement
      widthClassName={`${widthClassName} ${SIDES[alignment]}`}
      data-premium-builder-public-element="text"
    >
      {eyebrow && <p className={`mb-2 text-(--section-mark) ${look.eyebrow}`}>{eyebrow}</p>}
      {title && <h2 className={look.title}>{title}</h2>}
      {text && (
        <p className={`mt-4 max-w-7xl whitespace-pre-line text-current/85 leading-relaxed ${look.text}`}>{text}</p>
      )}
    </StoreSection>
  );
}
