import { ArrowRight, type LucideIcon } from "lucide-react";

interface TaskTileProps {
  icon: LucideIcon;
  label: string;
  description: string;
  /** Why this profile can't; empty for whoever can. */
  hindrance: string;
  /** True for what happens all evening long. It stands out from the preparations. */
  isDaily?: boolean;
  onOpen(): void;
}

/** One of the day's tasks, large enough for a thumb in passing. */
export function TaskTile({ icon: Icon, label, description, hindrance, isDaily = false, onOpen }: TaskTileProps) {
  const isOpen = hindrance === "";
  const iconColours = isDaily && isOpen ? "bg-chosen text-on-chosen" : "bg-surface-2 text-muted";
  return (
    <button
      type="button"
      disabled={!isOpen}
      onClick={onOpen}
      title={hindrance || description}
      aria-label={isOpen ? label : `${label}. ${hindrance}`}
      className="group flex items-start gap-3 rounded-card border border-line bg-surface p-4 text-left enabled:hover:border-ink disabled:cursor-not-allowed disabled:border-dashed"
    >
      <span className={`grid size-11 shrink-0 place-items-center rounded-control ${iconColours}`}>
        <Icon size={21} strokeWidth={1.8} aria-hidden />
      </span>
      <span className="min-w-0 grow">
        <span className={`block font-semibold text-input ${isOpen ? "" : "text-muted"}`}>{label}</span>
        <span className="block text-muted">{hindrance || description}</span>
      </span>
      {isOpen && (
        <ArrowRight
          size={18}
          aria-hidden
          className="mt-1 shrink-0 text-muted motion-safe:transition-transform motion-safe:group-hover:translate-x-0.5"
        />
      )}
    </button>
  );
}
