import type { PremiumStorefrontStyle } from "../../../../store-design/builderTheme";
import type { PremiumSectionSettings } from "../../../../store-design/sectionSettings/sectionSettings";

/**
 * How the landing cover is arranged in each style that has one:
 *
 * | standard   | a dark panel with the photo behind the texts, and the facts beside it                              |
 * | modern     | a wide banner: texts on the store's colour, the photo beside them, the facts in one line below     |
 * | fashion    | half the screen is the photo; the texts stand alone on the page's own background                   |
 * | structured | a low panel that leaves room for the products, with the facts as a list                            |
 */
interface LandingLook {
  /** True when the photo lies behind the texts, darkened. */
  isPhotoGround: boolean;
  /** The background colour of the panel. */
  ground: "dark" | "secondary" | "page";
  frame: string;
  panel: string;
  photo: string;
  copy: string;
  badges: string;
  logo: string;
  title: string;
  subtitle: string;
  actions: string;
  facts: string;
  fact: string;
  factIcon: string;
  /** Changes for layouts that differ in more than the position of the texts. */
  layouts?: Partial<Record<HeroLayout, Partial<LandingLook>>>;
}

type HeroLayout = PremiumSectionSettings<"hero">["layout"];

/** The texts stand on the page's own background, so they are readable whatever the photo shows. */
const PAPER = "bg-(--premium-background)";

const standard: LandingLook = {
  isPhotoGround: true,
  ground: "dark",
  frame: "mx-auto grid gap-3 px-4 pt-4 sm:pt-6 lg:grid-cols-[1.9fr_1fr] lg:gap-4",
  panel: "flex min-h-104 flex-col justify-end rounded-[max(16px,calc(var(--premium-radius)*1.5))] lg:min-h-120",
  photo: "absolute inset-0 -z-10 size-full",
  copy: "p-6 sm:p-9 lg:p-11",
  badges: "text-small",
  logo: "mt-5 size-16 rounded-[max(8px,var(--premium-radius))]",
  title: "mt-5 max-w-lg text-[clamp(2rem,1.4rem+3vw,3.5rem)] leading-[1.05] font-bold",
  subtitle: "mt-3 max-w-md text-[clamp(1rem,0.95rem+0.3vw,1.1875rem)] leading-relaxed",
  actions: "mt-7",
  facts:
    "grid divide-current/15 rounded-[max(12px,var(--premium-radius))] border border-current/15 max-sm:divide-y sm:grid-cols-3 sm:divide-x lg:grid-cols-1 lg:divide-x-0 lg:divide-y",
  fact: "flex items-center gap-4 px-4 py-3 lg:px-7 lg:text-input",
  factIcon: "max-lg:hidden",
};

const landingLooks: Partial<Record<PremiumStorefrontStyle, LandingLook>> & { standard: LandingLook } = {
  standard,
  "modern-commerce": {
    isPhotoGround: false,
    ground: "secondary",
    frame: "mx-auto px-4 pt-4",
    panel: "grid rounded-[max(12px,var(--premium-radius))] md:grid-cols-[1fr_1.1fr] md:items-stretch lg:min-h-96",
    photo:
      "h-48 w-full max-md:-order-1 sm:h-64 md:absolute md:inset-y-0 md:right-0 md:h-full md:w-[52%] md:[clip-path:ellipse(100%_130%_at_100%_50%)]",
    copy: "flex flex-col justify-center p-6 sm:p-9 md:pr-4 lg:p-12 lg:pr-6",
    badges: "text-small font-semibold",
    logo: "mt-4 size-16 rounded-full",
    title: "mt-4 text-[clamp(1.75rem,1.3rem+2vw,3rem)] leading-[1.08] font-extrabold",
    subtitle: "mt-3 max-w-lg text-input",
    actions: "mt-6",
    facts:
      "mt-3 grid grid-cols-1 divide-current/15 border-current/15 border-b sm:grid-cols-3 sm:divide-x max-sm:divide-y",
    fact: "flex items-center gap-3 px-1 py-3 sm:px-5 sm:py-4 sm:first:pl-1",
    factIcon: "",
    layouts: {
      centered: {
        isPhotoGround: true,
        ground: "dark",
        panel: "flex min-h-96 items-center justify-center rounded-[max(12px,var(--premium-radius))] lg:min-h-112",
        photo: "absolute inset-0 -z-10 size-full",
        copy: "max-w-3xl p-6 sm:p-9 lg:p-12",
      },
    },
  },
  "fashion-commerce": {
    isPhotoGround: false,
    ground: "page",
    frame: "",
    panel: "grid lg:min-h-[min(46rem,calc(100svh-7rem))] lg:grid-cols-2",
    photo:
      "aspect-4/5 max-h-[72svh] w-full max-lg:-order-1 sm:aspect-16/10 lg:absolute lg:inset-y-0 lg:right-0 lg:aspect-auto lg:h-full lg:max-h-none lg:w-1/2",
    copy: "flex flex-col items-center justify-center px-6 py-12 text-center sm:px-12 lg:py-16",
    badges: "justify-center text-caption uppercase tracking-[0.2em]",
    logo: "mt-8 size-16 rounded-full",
    title:
      "mt-8 max-w-xl text-[clamp(1.625rem,1.2rem+2vw,3rem)] leading-tight font-normal uppercase [--premium-heading-letter-spacing:0.12em]",
    subtitle: "mt-5 max-w-sm text-input leading-relaxed",
    actions: "mt-9 justify-center",
    facts: "mx-auto grid max-w-5xl gap-y-5 px-6 pt-8 text-center sm:grid-cols-3",
    fact: "",
    factIcon: "hidden",
    layouts: {
      editorial: {
        panel: "flex flex-col lg:min-h-[min(46rem,calc(100svh-7rem))] lg:flex-row lg:items-end",
        photo:
          "aspect-4/5 max-h-[72svh] w-full max-lg:-order-1 sm:aspect-16/10 lg:absolute lg:inset-0 lg:-z-10 lg:aspect-auto lg:size-full lg:max-h-none",
        copy: `${PAPER} px-6 py-12 sm:px-12 lg:m-12 lg:max-w-lg lg:py-14`,
        badges: "text-caption uppercase tracking-[0.2em]",
        actions: "mt-9",
      },
      centered: {
        panel: "flex flex-col",
        photo: "order-last aspect-4/3 w-full sm:aspect-21/9",
      },
    },
  },
  "structured-commerce": {
    isPhotoGround: false,
    ground: "secondary",
    frame: "mx-auto grid gap-3 px-4 pt-3 lg:grid-cols-[2.6fr_1fr]",
    panel: "grid rounded-[var(--premium-radius)] md:grid-cols-[1.35fr_1fr] lg:min-h-72",
    photo: "h-36 w-full max-md:-order-1 md:absolute md:inset-y-0 md:right-0 md:h-full md:w-[42%]",
    copy: "flex flex-col justify-center p-5 sm:p-7",
    badges: "text-caption",
    logo: "mt-3 size-16 rounded-[var(--premium-radius)]",
    title: "mt-3 text-[clamp(1.375rem,1.15rem+1.1vw,2.125rem)] leading-tight font-bold",
    subtitle: "mt-2 max-w-lg text-body",
    actions: "mt-5 gap-2",
    facts:
      "grid divide-current/15 rounded-[var(--premium-radius)] border border-current/15 max-lg:divide-y sm:max-lg:grid-cols-3 sm:max-lg:divide-x sm:max-lg:divide-y-0 lg:divide-y",
    fact: "flex items-center gap-3 px-4 py-2.5",
    factIcon: "",
  },
};

/** Returns whether a cover without a photo can show products. They fit beside its texts, but not below them. */
export const hasRoomForProducts = (style: PremiumStorefrontStyle, layout?: HeroLayout): boolean =>
  !Object.hasOwn(landingLooks, style) || (layout !== "centered" && !chooseLandingLook(style).isPhotoGround);

/** Returns true when the photo lies behind the texts of the cover. There it fills the cover, and has no shape of its own. */
export const isPhotoBehindTexts = (style: PremiumStorefrontStyle, layout: HeroLayout): boolean =>
  style === "immersive-commerce" ||
  (Object.hasOwn(landingLooks, style) && chooseLandingLook(style, layout).isPhotoGround);

/**
 * Returns the look of a cover with a photo. Without a photo no layout is passed, since layouts arrange texts and photo.
 */
export function chooseLandingLook(style: PremiumStorefrontStyle, layout?: HeroLayout): LandingLook {
  const look = landingLooks[style] ?? standard;
  return { ...look, ...(layout && look.layouts?.[layout]) };
}
