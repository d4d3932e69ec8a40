import type { HTMLAttributes, Ref } from "react";
import { LONG_PRESS_CUE_PROPS } from "../../../ui/gestures/longPressCue";

interface LongPressCueProps extends HTMLAttributes<HTMLDivElement> {
  ref: Ref<HTMLDivElement>;
  title: string;
  text: string;
}

/** The card above the bottom bar that says what a long press does. The press shows and hides it. */
export function LongPressCue({ title, text, children, ...attributes }: LongPressCueProps) {
  return (
    <div
      {...attributes}
      {...LONG_PRESS_CUE_PROPS}
      role="dialog"
      aria-label={title}
      className={`${LONG_PRESS_CUE_PROPS.className} quorvi-long-press-confirmation z-215 md:hidden`}
    >
      <div className="mx-auto flex max-w-sm flex-col gap-3 rounded-card border border-line bg-surface p-4 shadow-lg">
        <div>
          <p className="font-semibold">{title}</p>
          <p className="text-muted text-small">{text}</p>
        </div>
        {children}
      </div>
    </div>
  );
}
