import { useSyncExternalStore } from "react";
import { BackButton } from "./BackButton";

interface CompactDesktopBackButtonProps {
  label: string;
  onClick?: () => void;
  className?: string;
}

const COMPACT_DESKTOP = "(max-width: 767px) and (hover: hover) and (pointer: fine)";

/** For a narrow window on a computer: phones have a way back of their own, and wide windows a menu. */
export function CompactDesktopBackButton({ onClick, ...button }: CompactDesktopBackButtonProps) {
  const isCompactDesktop = useSyncExternalStore(subscribe, () => matchMedia(COMPACT_DESKTOP).matches);
  return onClick && isCompactDesktop ? (
    <BackButton {...button} data-quorvi-compact-desktop-back="true" onClick={onClick} />
  ) : null;
}

function subscribe(onChange: () => void): () => void {
  const query = matchMedia(COMPACT_DESKTOP);
  query.addEventListener("change", onChange);
  return () => query.removeEventListener("change", onChange);
}
