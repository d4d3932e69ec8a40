/*
 * Lists a store's benefits in a layout that depends on its storefront style. The style picks an
 * entry of benefitsLooks, which holds the classes, the ground and the usual title, so the
 * component itself has no branches per style. Items without content are dropped first, and the
 * number left decides the columns. Benefit then wraps each item in a card or a plain element.
 */
import { BadgeCheck } from "lucide-react";
import { type ReactNode, use } from "react";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";
import { darken, makePale } from "../sections/grounds";
import { SectionHeading, StoreCard, StoreSection } from "../sections/StoreSection";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";

/**
 * What differs between the styles. The class strings are added to markup that all styles share:
 * list goes to the grid, item to the wrapper inside each list element, and icon to the span around
 * the mark.
 */
interface BenefitsLook {
  /** The title when the owner has set none. In styles without it, the title is only read out by screen readers. */
  usualTitle?: [restaurant: string, store: string];
  /**
   * Computes the ground from the theme at render time, since the palette differs per store.
   * Without it, the section gets no ground from here.
   */
  getGround?: (theme: PremiumStorefrontTheme) => string;
  marks?: Record<`data-${string}`, string>;
  hasCards: boolean;
  list: string;
  item: string;
  icon: string;
}

const CARDS = "flex h-full flex-col gap-3 p-5";

/**
 * The Record type demands an entry for every style, so a new style doesn't compile until its look
 * is added here.
 */
const benefitsLooks: Record<PremiumStorefrontStyle, BenefitsLook> = {
  standard: { hasCards: true, list: "gap-4", item: CARDS, icon: "self-start text-(--section-mark)" },
  "modern-commerce": {
    hasCards: false,
    list: "gap-x-8 gap-y-5",
    item: "grid grid-cols-[auto_1fr] items-start gap-3",
    icon: "rounded-full bg-(--premium-primary) p-2.5 text-(--premium-primary-contrast)",
  },
  "fashion-commerce": {
    hasCards: false,
    list: "gap-x-10 gap-y-8 border-current/20 border-y py-10 text-center",
    item: "flex flex-col items-center gap-2",
    icon: "hidden",
  },
  "immersive-commerce": {
    usualTitle: ["Una mejor forma de pedir", "Una mejor forma de comprar"],
    getGround: ({ palette }) => darken(palette),
    marks: { "data-premium-immersive-section": "benefits" },
    hasCards: false,
    list: "gap-x-8 gap-y-8",
    item: "flex flex-col gap-3 border-current/30 border-t pt-5 text-input",
    icon: "text-(--section-mark)",
  },
  "structured-commerce": {
    hasCards: false,
    list: "gap-px overflow-hidden rounded-(--premium-radius) border border-current/20",
    // Draws lines between the items by their shadow, so that they are complete even when the last row isn't full.
    item: "grid h-full grid-cols-[auto_1fr] gap-3 px-4 py-3 shadow-[1px_1px_0_color-mix(in_srgb,currentColor_20%,transparent)]",
    icon: "text-(--section-mark)",
  },
  "institutional-commerce": {
    usualTitle: ["Elige con confianza", "Compra con confianza"],
    hasCards: true,
    list: "gap-4",
    item: CARDS,
    icon: "self-start rounded-[max(6px,var(--premium-radius))] bg-(--premium-primary) p-2.5 text-(--premium-primary-contrast)",
  },
  "studio-scheduling": {
    usualTitle: ["Todo lo que necesitas, en un solo lugar", "Todo lo que necesitas, en un solo lugar"],
    getGround: ({ palette }) => makePale(palette.accent),
    marks: { "data-premium-studio-section": "benefits" },
    hasCards: false,
    list: "gap-x-12 gap-y-8 text-center",
    item: "flex flex-col items-center gap-3 leading-relaxed",
    icon: "text-(--section-mark)",
  },
};

/** Lists the reasons to buy here. */
export function BenefitsSection({ settings, store }: SectionProps<"benefits">) {
  const theme = use(StoreLook);
  const look = benefitsLooks[theme.storefrontStyle];
  // An owner's empty title is kept by ??, so it removes the usual one. Without settings, the usual
  // title for a restaurant or a store is used, or an empty text in styles that have none.
  const title = settings?.title ?? look.usualTitle?.[store.restaurantMode ? 0 : 1] ?? "";
  // Empty in styles without a usual title, even if the owner has set one. In the standard style,
  // the title "Por qué elegirnos" therefore becomes the section's aria-label instead of a heading.
  const heading = look.usualTitle ? title : "";
  // Filtered before counting, so blank items take no place in the grid: four items with one blank
  // are laid out as three.
  const items = settings?.items.filter((item) => item.title || item.text) ?? [];
  // A heading alone is enough to show the section. A title that would only be read out is not.
  if (!heading && items.length === 0) return null;
  return (
    <StoreSection
      ground={look.getGround?.(theme)}
      aria-label={heading ? undefined : title || undefined}
      {...look.marks}
    >
      <SectionHeading title={heading} />
      {items.length > 0 && (
        <ul className={`premium-columns grid ${getColumns(items.length)} ${look.list}`}>
          {items.map(({ id, title: name, text }) => (
            <li key={id} className="min-w-0">
              <Benefit look={look}>
                <span className={look.icon}>
                  <BadgeCheck size={24} strokeWidth={1.8} aria-hidden />
                </span>
                <div className="min-w-0">
                  {name && <h3 className="font-semibold text-input">{name}</h3>}
                  {text && <p className="mt-1 text-current/80 first:mt-0">{text}</p>}
                </div>
              </Benefit>
            </li>
          ))}
        </ul>
      )}
    </StoreSection>
  );
}

interface BenefitProps {
  look: BenefitsLook;
  children: ReactNode;
}

/**
 * Both wrappers take the same item classes, so a look switches between card and plain layout with
 * hasCards alone.
 */
function Benefit({ look, children }: BenefitProps) {
  if (!look.hasCards) return <div className={look.item}>{children}</div>;
  return <StoreCard className={look.item}>{children}</StoreCard>;
}

/** Only four items get four columns: fewer would leave a gap. */
function getColumns(count: number): string {
  // A single item needs no column class and fills the row.
  if (count === 1) return "";
  if (count === 2) return "sm:grid-cols-2";
  // Five items get three columns on large screens, in rows of three and two.
  return count === 4 ? "sm:grid-cols-2 lg:grid-cols-4" : "sm:grid-cols-2 lg:grid-cols-3";
}
