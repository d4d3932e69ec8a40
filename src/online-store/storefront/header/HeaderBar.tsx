import type { CSSProperties, ReactNode } from "react";
import { FrameWidth } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";

interface HeaderBarProps extends Pick<StorefrontHeaderProps, "sticky" | "presentation"> {
  /** A data attribute that identifies this header. */
  mark?: `data-premium-${string}-header`;
  /** True when the search has its own row in the bar on phones. */
  hasSearchRow?: boolean;
  className: string;
  style?: CSSProperties;
  /** `above` and `below` scroll away with the page, which needs the space on a phone. */
  above?: ReactNode;
  below?: ReactNode;
  children: ReactNode;
}

/** The part of a header that can stay at the top of the page. */
export function HeaderBar(props: HeaderBarProps) {
  const { sticky, presentation, mark, hasSearchRow, className, style, above, below, children } = props;
  return (
    <header
      className="contents"
      {...(mark && { [mark]: "true" })}
      data-premium-builder-header-variant={presentation?.variant || "theme"}
      data-premium-builder-header-navigation={presentation?.navigation || "balanced"}
      data-premium-builder-header-logo-scale={presentation?.logoScale || "medium"}
    >
      {above}
      <div
        data-premium-pinned-bar={sticky ? (hasSearchRow ? "search" : "plain") : undefined}
        className={`${sticky ? "sticky top-0 z-30" : "relative z-20"} ${className}`}
        style={style}
      >
        <FrameWidth
          className={`relative flex min-h-14 items-center gap-1 py-1.5 sm:gap-3 md:min-h-16 ${hasSearchRow ? "max-sm:flex-wrap" : ""}`}
        >
          {children}
        </FrameWidth>
      </div>
      {below}
    </header>
  );
}
