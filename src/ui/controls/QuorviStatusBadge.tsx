import type { ComponentType, ReactNode } from "react";

/** Ground and writing of each tone, also for other marks of a status. */
export const STATUS_TONES = {
  neutral: "bg-surface-2 text-muted",
  info: "bg-surface-2 text-ink",
  success: "bg-good-ground text-good",
  warning: "bg-warn-ground text-warn",
  danger: "bg-bad-ground text-bad",
  violet: "bg-surface-2 text-ink",
};

export type StatusTone = keyof typeof STATUS_TONES;

interface StatusBadgeProps {
  label?: ReactNode;
  children?: ReactNode;
  tone?: StatusTone;
  icon?: ComponentType<{ size?: number; "aria-hidden"?: boolean }>;
  className?: string;
}

export function QuorviStatusBadge({ label, children, tone = "neutral", icon: Icon, className = "" }: StatusBadgeProps) {
  return (
    <span
      className={`inline-flex min-h-7 items-center gap-1.5 rounded-control px-2 text-small ${STATUS_TONES[tone] ?? STATUS_TONES.neutral} ${className}`}
    >
      {Icon && <Icon size={14} aria-hidden />}
      {label ?? children}
    </span>
  );
}
