import type { ComponentProps, ComponentType, ReactNode } from "react";
import { type RecordState, STATE_TONES, STATUS_TONES, type StatusTone } from "./statusTones";

interface StatusBadgeProps extends ComponentProps<"span"> {
  label?: ReactNode;
  /** The record's state, which has the same colour on all pages. */
  state?: RecordState;
  /** The colour of anything else. Without a state or a tone it is a plain note, such as a number. */
  tone?: StatusTone;
  icon?: ComponentType<{ size?: number; "aria-hidden"?: boolean }>;
}

export function QuorviStatusBadge(props: StatusBadgeProps) {
  const { label, children, state, tone = state && STATE_TONES[state], icon: Icon, className = "", ...span } = props;
  return (
    <span
      {...span}
      className={`inline-flex min-h-7 items-center gap-1.5 rounded-full px-2.5 text-small ${STATUS_TONES[tone ?? "neutral"] ?? STATUS_TONES.neutral} ${className}`}
    >
      {Icon ? (
        <Icon size={14} aria-hidden />
      ) : (
        tone && <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-current" />
      )}
      {label ?? children}
    </span>
  );
}
