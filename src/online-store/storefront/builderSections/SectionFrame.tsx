import type { CSSProperties, ReactNode } from "react";
import type {
  PremiumBreakpointOverride,
  PremiumPublicSection,
  PremiumSectionResponsive,
} from "../../../store-design/builderSection";
import { premiumBreakpoints } from "../../../store-design/designSystem/recipes";

/** The classes for each kind of screen. Paddings and widths apply to the section's own element inside the frame. */
const DEVICE_CLASSES = {
  mobile: {
    hidden: "max-md:hidden",
    compact: "max-md:*:py-6!",
    airy: "max-md:*:py-16!",
    columns: "premium-mobile-columns",
    maxWidth: "max-md:*:mx-auto! max-md:*:max-w-(--premium-mobile-width)!",
  },
  tablet: {
    hidden: "md:max-lg:hidden",
    compact: "md:max-lg:*:py-6!",
    airy: "md:max-lg:*:py-16!",
    columns: "premium-tablet-columns",
    maxWidth: "md:max-lg:*:mx-auto! md:max-lg:*:max-w-(--premium-tablet-width)!",
  },
  desktop: {
    hidden: "lg:hidden",
    compact: "lg:*:py-6!",
    airy: "lg:*:py-16!",
    columns: "premium-desktop-columns",
    maxWidth: "lg:*:mx-auto! lg:*:max-w-(--premium-desktop-width)!",
  },
};

export function getSectionResponsiveClasses(responsive: PremiumSectionResponsive): string {
  return premiumBreakpoints.flatMap((device) => listClasses(responsive[device], DEVICE_CLASSES[device])).join(" ");
}

/**
 * Returns the classes of an element that replaces the section on screens where it is hidden. Undefined when it is
 * hidden on none.
 */
export function getStandInClasses(responsive: PremiumSectionResponsive): string | undefined {
  const devices = premiumBreakpoints.filter((device) => !responsive[device].hidden);
  if (devices.length === premiumBreakpoints.length) return undefined;
  return devices.map((device) => DEVICE_CLASSES[device].hidden).join(" ");
}

function listClasses(
  { hidden, spacing, columns, maxWidth }: PremiumBreakpointOverride,
  classes: (typeof DEVICE_CLASSES)["mobile"],
): string[] {
  if (hidden) return [classes.hidden];
  return [
    ...(spacing === "compact" || spacing === "airy" ? [classes[spacing]] : []),
    ...(columns ? [classes.columns] : []),
    ...(maxWidth ? [classes.maxWidth] : []),
  ];
}

export function getSectionResponsiveStyle(responsive: PremiumSectionResponsive): CSSProperties {
  const variables = premiumBreakpoints.flatMap((device) => {
    const { columns, maxWidth } = responsive[device];
    return [
      [`--premium-${device}-columns`, columns && Math.round(columns)],
      [`--premium-${device}-width`, maxWidth && `${maxWidth}px`],
    ];
  });
  return Object.fromEntries(variables.filter(([, value]) => value));
}

interface SectionFrameProps {
  section: PremiumPublicSection;
  children: ReactNode;
}

/** The element around a section. Links lead to its id, and it applies the owner's settings for each kind of screen. */
export function SectionFrame({ section: { id, responsive }, children }: SectionFrameProps) {
  return (
    <div
      id={`builder-section-${id}`}
      className={`premium-section empty:hidden ${getSectionResponsiveClasses(responsive)}`}
      style={getSectionResponsiveStyle(responsive)}
    >
      {children}
    </div>
  );
}
