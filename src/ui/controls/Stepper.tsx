import { type LucideIcon, Minus, Plus } from "lucide-react";
import type { ComponentProps } from "react";

interface StepperProps extends ComponentProps<"div"> {
  /** The name of what is counted, for screen readers. */
  name: string;
  /** The buttons' names, if they don't count units of `name`. */
  labels?: Record<"less" | "more", string>;
  /** Undefined if there is no smaller amount; likewise `onMore`. */
  onLess: (() => void) | undefined;
  onMore: (() => void) | undefined;
}

/** One less and one more, with the amount between them. */
export function Stepper({ name, labels, onLess, onMore, children, ...row }: StepperProps) {
  return (
    <div {...row} className="flex min-w-0 items-center rounded-control border border-line bg-surface">
      <StepButton label={labels?.less ?? `Quitar una unidad de ${name}`} icon={Minus} onStep={onLess} />
      {children}
      <StepButton label={labels?.more ?? `Agregar una unidad de ${name}`} icon={Plus} onStep={onMore} />
    </div>
  );
}

function StepButton({ label, icon: Icon, onStep }: { label: string; icon: LucideIcon; onStep?: () => void }) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={!onStep}
      onClick={onStep}
      className="grid size-10 shrink-0 place-items-center rounded-control enabled:hover:bg-surface-2 disabled:cursor-not-allowed disabled:text-muted disabled:opacity-50 pointer-coarse:size-11"
    >
      <Icon size={18} aria-hidden />
    </button>
  );
}
