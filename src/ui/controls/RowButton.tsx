import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { BusySpinner } from "./QuorviButtons";

interface RowButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  /** The button's name: what it does, and to which row. */
  name: string;
  isBusy?: boolean;
}

/** A button at the edge of a row that changes, moves or removes it. */
export function RowButton({ icon: Icon, name, isBusy = false, ...button }: RowButtonProps) {
  return (
    <button
      title={name}
      {...button}
      type="button"
      aria-label={name}
      aria-busy={isBusy}
      className="grid h-11 w-10 shrink-0 place-items-center text-muted enabled:hover:text-ink disabled:opacity-40"
    >
      {isBusy ? <BusySpinner /> : <Icon size={18} aria-hidden />}
    </button>
  );
}
