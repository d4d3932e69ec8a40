/*
 * Holds the CSS classes for section headings, one set for each storefront style. It is plain data
 * without logic: a lookup by style gives the classes for the heading's wrapper, eyebrow, title and
 * text. Centring isn't among these classes, so whoever draws a heading has to act on `isCentred`
 * as well.
 */
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/** How the headings of sections look in the seven styles. The font of their titles comes from the store's theme. */
interface SectionLook {
  head: string;
  /** A line beside or below a heading that isn't centred. */
  line?: string;
  eyebrow: string;
  /**
   * Where this uses clamp(), the size grows with the window between two limits. In the standard
   * style, at 16px per rem, a window of 600px gives 20 + 7.2 = 27.2px, and from 1000px on the
   * title stays at 32px.
   */
  title: string;
  text: string;
  /** True when everything below the heading is centred, too. */
  isCentred: boolean;
}

const SMALL_CAPITALS = "text-caption font-semibold uppercase tracking-[0.14em]";

/**
 * The Record type demands an entry for every style, so a style added to the union doesn't compile
 * until it has a look here.
 */
export const sectionLooks: Record<PremiumStorefrontStyle, SectionLook> = {
  standard: {
    head: "mb-6",
    eyebrow: SMALL_CAPITALS,
    title: "text-[clamp(1.5rem,1.25rem+1.2vw,2rem)] leading-tight font-bold",
    text: "text-input",
    isCentred: false,
  },
  "modern-commerce": {
    head: "mb-5",
    eyebrow: "text-small font-semibold",
    title: "text-[clamp(1.375rem,1.2rem+0.8vw,1.75rem)] leading-tight font-extrabold",
    text: "text-input",
    isCentred: false,
  },
  "fashion-commerce": {
    head: "mb-10 sm:mb-14",
    eyebrow: "text-caption uppercase tracking-[0.24em]",
    title:
      "text-[clamp(1.125rem,1rem+0.6vw,1.5rem)] leading-snug font-medium uppercase [--premium-heading-letter-spacing:0.16em]",
    text: "text-input",
    isCentred: true,
  },
  "immersive-commerce": {
    head: "mb-8 sm:mb-12",
    eyebrow: "text-small tracking-wide",
    title: "text-[clamp(2rem,1.5rem+2.2vw,3.5rem)] leading-none font-semibold text-balance",
    text: "text-[clamp(1rem,0.9rem+0.5vw,1.25rem)] leading-relaxed",
    isCentred: false,
  },
  "structured-commerce": {
    head: "mb-4",
    line: "border-b-2 border-current/80 pb-2",
    eyebrow: "text-caption font-bold uppercase tracking-wide",
    title: "text-title font-bold",
    text: "text-body",
    isCentred: false,
  },
  "institutional-commerce": {
    head: "mb-7",
    line: "border-l-4 border-(--section-mark) pl-4",
    eyebrow: SMALL_CAPITALS,
    title: "text-[clamp(1.5rem,1.25rem+1.2vw,2.125rem)] leading-tight font-bold",
    text: "text-input",
    isCentred: false,
  },
  "studio-scheduling": {
    head: "mb-8 sm:mb-10",
    eyebrow: "text-small",
    title: "text-[clamp(1.75rem,1.3rem+2vw,2.75rem)] leading-tight font-normal text-balance",
    text: "text-input leading-relaxed",
    isCentred: true,
  },
};
