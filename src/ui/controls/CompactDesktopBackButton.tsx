import { ArrowLeft } from "lucide-react";
import { useSyncExternalStore } from "react";

interface CompactDesktopBackButtonProps {
  label: string;
  onClick?: () => void;
  className?: string;
}

const COMPACT_DESKTOP = "(max-width: 767px) and (hover: hover) and (pointer: fine)";

/** For a narrow window on a computer: phones have a way back of their own, and wide windows a menu. */
export function CompactDesktopBackButton({ label, onClick, className = "" }: CompactDesktopBackButtonProps) {
  const isCompactDesktop = useSyncExternalStore(subscribe, () => matchMedia(COMPACT_DESKTOP).matches);
  if (!onClick || !isCompactDesktop) return null;
  return (
    <button
      type="button"
      data-quorvi-compact-desktop-back="true"
      onClick={onClick}
      className={`inline-flex min-h-11 items-center gap-2 self-start rounded-control pr-3 font-medium text-muted hover:text-ink ${className}`}
    >
      <ArrowLeft size={18} aria-hidden />
      {label}
    </button>
  );
}

function subscribe(onChange: () => void): () => void {
  const query = matchMedia(COMPACT_DESKTOP);
  query.addEventListener("change", onChange);
  return () => query.removeEventListener("change", onChange);
}
