/*
 * Draws a template's section types as stacked rows of plain coloured shapes. The palette and
 * radius become CSS variables on the frame, and the shared shapes refer to those variables, so one
 * set of drawings serves all templates. A lookup by section type gives each row its classes and
 * contents.
 */
import type { CSSProperties, ReactNode } from "react";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import type { PremiumTemplateCard } from "./storeTemplates";

/**
 * React elements are immutable, so this one can stand in several drawings at once.
 */
const photo = <i className="h-full flex-1 bg-(--photo)" />;
/**
 * Draws at most four shapes, because there are four keys to slice from; a larger count would still
 * give four.
 */
const several = (count: number, look: string) => (
  <>
    {["a", "b", "c", "d"].slice(0, count).map((key) => (
      <i key={key} className={look} />
    ))}
  </>
);
const words = (
  <span key="words" className="flex flex-1 flex-col justify-center gap-1">
    <i className="h-1.5 w-3/4 bg-(--ink)" />
    <i className="h-1 w-full bg-(--ink) opacity-30" />
    <i className="mt-0.5 h-2 w-2/5 rounded-(--round) bg-(--primary)" />
  </span>
);
const shelf = several(4, "h-full flex-1 rounded-(--round) bg-(--photo)");

/**
 * How each type of section is drawn: its height and its contents. Types that are missing here are drawn as a line of
 * text.
 */
const drawings: Partial<Record<PremiumSectionType, [look: string, contents?: ReactNode]>> = {
  announcement: ["h-1.5 bg-(--secondary) -mx-2 -mt-2"],
  hero: [
    "h-11",
    <>
      {words}
      {photo}
    </>,
  ],
  benefits: ["h-2.5 justify-between", several(4, "size-2 rounded-full bg-(--accent)")],
  categories: ["h-4 justify-center", several(4, "size-4 rounded-full bg-(--photo)")],
  featuredProducts: ["h-7", shelf],
  catalog: ["h-9", shelf],
  gallery: [
    "h-8",
    <>
      {photo}
      {words}
    </>,
  ],
  textImage: [
    "h-8",
    <>
      {words}
      {photo}
    </>,
  ],
};

/** Draws a tiny picture of a template's first page, with its colours and the order of its sections. */
export function TemplateMiniature({ palette, radius, sectionTypes }: PremiumTemplateCard) {
  // The cast is needed because CSSProperties doesn't know custom properties. The radius is scaled
  // down with the picture: 20 becomes 4px.
  const colours = {
    "--ink": palette.text,
    "--primary": palette.primary,
    "--secondary": palette.secondary,
    "--accent": palette.accent,
    "--photo": `color-mix(in srgb, ${palette.accent} 30%, ${palette.background})`,
    "--round": `${radius / 5}px`,
    backgroundColor: palette.background,
  } as CSSProperties;
  return (
    <span
      aria-hidden
      className="flex h-32 w-full flex-col gap-2 overflow-hidden rounded-control border border-line p-2"
      style={colours}
    >
      {sectionTypes.map((type) => {
        // The fallback has no second entry, so contents is undefined and the row is an empty bar.
        // Rows are keyed by type, so a type should occur once per template. Rows beyond the fixed
        // height are clipped.
        const [look, contents] = drawings[type] ?? ["h-1 w-1/3 bg-(--ink) opacity-30"];
        return (
          <span key={type} className={`flex shrink-0 gap-1.5 ${look}`}>
            {contents}
          </span>
        );
      })}
    </span>
  );
}
