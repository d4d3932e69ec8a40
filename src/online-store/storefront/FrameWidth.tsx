import { type CSSProperties, type ReactNode, use } from "react";
import { getPremiumReadableTextColor } from "../../store-design/designSystem/contrast";
import { StoreLook } from "./storeLook";

interface FrameWidthProps {
  className?: string;
  children: ReactNode;
}

/** Makes its contents as wide as the sections between the header and the footer. */
export function FrameWidth({ className = "", children }: FrameWidthProps) {
  const { sectionWidthClassName } = use(StoreLook);
  return <div className={`mx-auto w-full px-4 ${sectionWidthClassName} ${className}`}>{children}</div>;
}

/** Returns the background and a text colour that is readable on it. */
export const paintBar = (color: string): CSSProperties => ({
  backgroundColor: color,
  color: getPremiumReadableTextColor(color),
});
