import type { LucideIcon } from "lucide-react";

interface PhotoButtonProps {
  icon: LucideIcon;
  label: string;
  title?: string;
  onClick: () => void;
  /** The classes for its position. By default, it is halfway down the photo. */
  className: string;
}

/** A button over a photo. It has its own background, so that it is visible on any colours. */
export function PhotoButton({ icon: Icon, label, title, onClick, className }: PhotoButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      onClick={onClick}
      className={`absolute top-1/2 grid size-11 -translate-y-1/2 place-items-center rounded-full border border-[#ffffff]/25 bg-[#000000]/55 text-[#ffffff] hover:bg-[#000000]/80 focus-visible:outline-[#ffffff] ${className}`}
    >
      <Icon size={21} aria-hidden />
    </button>
  );
}
