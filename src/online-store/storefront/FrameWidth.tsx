import { type CSSProperties, type ReactNode, use } from "react";
import { getPremiumReadableTextColor } from "../../store-design/designSystem/contrast";
import { StoreLook } from "./storeLook";

interface FrameWidthProps {
  width?: string;
  className?: string;
  children: ReactNode;
}

/** As wide as what stands between the header and the footer. */
export function FrameWidth({ width, className = "", children }: FrameWidthProps) {
  const { sectionWidthClassName } = use(StoreLook);
  return <div className={`mx-auto w-full px-4 ${width ?? sectionWidthClassName} ${className}`}>{children}</div>;
}

/** A ground, and letters that can be read on it. */
export const paintBar = (color: string): CSSProperties => ({
  backgroundColor: color,
  color: getPremiumReadableTextColor(color),
});
