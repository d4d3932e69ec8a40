import { ChevronDown, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface EditorialDropdownMenuProps {
  open: boolean;
  label: string;
  icon: LucideIcon;
  onToggle: () => void;
  menuId: string;
  /** The edge of the button with which the panel is aligned. */
  align?: "left" | "right";
  children: ReactNode;
}

/** A button that opens a panel of choices right below it. The parent makes sure that only one of several is open. */
export function EditorialDropdownMenu({
  open,
  label,
  icon: Icon,
  onToggle,
  menuId,
  align = "left",
  children,
}: EditorialDropdownMenuProps) {
  return (
    <div className="relative max-md:flex-1" data-public-catalog-editorial-menu>
      <button
        type="button"
        aria-expanded={open}
        aria-controls={menuId}
        onClick={onToggle}
        className="flex min-h-11 w-full items-center gap-2 whitespace-nowrap rounded-control border border-line bg-surface px-3 hover:border-ink"
      >
        <Icon size={17} aria-hidden />
        {label}
        <ChevronDown
          size={16}
          aria-hidden
          className={`ml-auto transition-transform duration-150 motion-reduce:transition-none ${open ? "rotate-180" : ""}`}
        />
      </button>
      {open && (
        <div
          id={menuId}
          className={`absolute top-full z-20 mt-2 w-[min(19rem,100vw-2rem)] rounded-card border border-line bg-surface p-4 ${align === "right" ? "right-0" : "left-0"}`}
        >
          {children}
        </div>
      )}
    </div>
  );
}
