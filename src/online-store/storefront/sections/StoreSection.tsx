import { type ComponentProps, type ReactNode, use } from "react";
import { StoreLook } from "../storeLook";
import { LIGHT_CARD, paintGround, writeOn } from "./grounds";
import { sectionLooks } from "./sectionLooks";

interface StoreSectionProps extends Omit<ComponentProps<"section">, "style"> {
  /** A background colour that reaches from one edge of the page to the other. */
  ground?: string;
  /** Replaces the store's own width. */
  widthClassName?: string;
  /**
   * True for one of several elements that belong together, such as a text, its picture and a button. These stand closer
   * to each other.
   */
  isElement?: boolean;
}

const ELEMENT_PADDINGS = { compact: "py-4", balanced: "py-6", airy: "py-8" };
/**
 * The first and the last element keep the usual distance from the header and the footer, even when the page has an
 * invisible heading.
 */
const AT_THE_EDGE = "in-[:nth-child(1_of_.premium-section)]:pt-10 in-[:nth-last-child(1_of_.premium-section)]:pb-14";

/** A part of the page with the width and the spacing of the store's theme. */
export function StoreSection(props: StoreSectionProps) {
  const theme = use(StoreLook);
  const {
    ground = theme.palette.background,
    widthClassName = theme.sectionWidthClassName,
    isElement = false,
    className = "",
    children,
    ...section
  } = props;
  return (
    <section
      {...section}
      className={`${isElement ? `${ELEMENT_PADDINGS[theme.spacingScale]} ${AT_THE_EDGE}` : theme.sectionPaddingClassName} ${className}`}
      style={paintGround(theme.palette, ground)}
    >
      <div className={`mx-auto px-4 ${widthClassName}`}>{children}</div>
    </section>
  );
}

interface SectionHeadingProps {
  /** A short text above the title. It is left out when there is no title. */
  eyebrow?: string;
  /** The title; empty when the owner wants none. */
  title: string;
  text?: string;
  /** True to centre the heading in a style that doesn't centre others. */
  isCentred?: boolean;
  className?: string;
  /** Stands beside the title. */
  children?: ReactNode;
}

export function SectionHeading({ eyebrow, title, text, isCentred, className = "", children }: SectionHeadingProps) {
  const look = sectionLooks[use(StoreLook).storefrontStyle];
  const inMiddle = isCentred || look.isCentred;
  if (!title && !text && !children) return null;
  const texts = (
    <div className={`min-w-0 max-w-3xl ${inMiddle ? "mx-auto text-center" : ""}`}>
      {eyebrow && title && <p className={`mb-2 text-(--section-mark) ${look.eyebrow}`}>{eyebrow}</p>}
      {title && <h2 className={look.title}>{title}</h2>}
      {text && <p className={`mt-3 whitespace-pre-line text-pretty text-current/80 first:mt-0 ${look.text}`}>{text}</p>}
    </div>
  );
  const head = `${look.head} ${(!inMiddle && look.line) || ""} ${className}`;
  if (!children) return <header className={head}>{texts}</header>;
  return (
    <header
      className={`flex flex-wrap gap-4 ${inMiddle ? "flex-col items-center" : "items-end justify-between"} ${head}`}
    >
      {texts}
      {children}
    </header>
  );
}

/** A card. It is light in every store, whatever its background. */
export function StoreCard({ className = "", ...card }: ComponentProps<"div">) {
  const theme = use(StoreLook);
  return (
    <div
      {...card}
      className={`min-w-0 ${theme.cardClassName} ${className}`}
      style={{ ...writeOn(theme.palette, LIGHT_CARD), ...theme.cardStyleObject }}
    />
  );
}
