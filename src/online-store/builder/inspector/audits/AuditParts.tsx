/*
 * Holds the pieces the audit cards share: a badge for the score and a list of checks with coloured
 * dots. CheckRows asks judgeCheck for the tone of each check and lets AuditRow draw it. The cards
 * pass in their own data attributes, so the same pieces can be told apart in the page.
 */
import type { ReactNode } from "react";
import { QuorviStatusBadge } from "../../../../ui/controls/QuorviStatusBadge";
import type { PremiumWeightedCheck } from "../../guidance/auditScales";

interface ScoreBadgeProps {
  score: number | undefined;
  /** Data attributes that name the audit. */
  marks: Readonly<Record<`data-${string}`, string>>;
}

/**
 * Both limits are inclusive: 90 is a success, 89 and 75 are info, 74 is a warning. Without an
 * audit the score falls back to 0, which shows as a warning.
 */
export function ScoreBadge({ score = 0, marks }: ScoreBadgeProps) {
  return (
    <QuorviStatusBadge {...marks} tone={score >= 90 ? "success" : score >= 75 ? "info" : "warning"}>
      {score}%
    </QuorviStatusBadge>
  );
}

const DOTS = { good: "bg-good", warn: "bg-warn", bad: "bg-bad", neutral: "bg-line" };
/**
 * Read out by screen readers, since the dot differs only in colour. It needs the same keys as
 * DOTS, from which DotTone is derived.
 */
const DOT_NAMES = { good: "Listo", warn: "Pendiente", bad: "Urgente", neutral: "Opcional" };

export type DotTone = keyof typeof DOTS;

interface AuditRowProps {
  tone: DotTone;
  marks: Readonly<Record<`data-${string}`, string>>;
  children: ReactNode;
}

export function AuditRow({ tone, marks, children }: AuditRowProps) {
  return (
    <li {...marks} className="flex min-w-0 items-start gap-2 text-small">
      <span role="img" aria-label={DOT_NAMES[tone]} className={`mt-1.5 size-1.5 shrink-0 rounded-full ${DOTS[tone]}`} />
      <div className="min-w-0">{children}</div>
    </li>
  );
}

interface CheckRowsProps {
  checks: readonly PremiumWeightedCheck[];
  /** The data attribute that holds the id of each check. */
  mark: `data-${string}`;
}

export function CheckRows({ checks, mark }: CheckRowsProps) {
  return (
    <ul className="flex flex-col gap-1.5">
      {checks.map((check) => (
        <AuditRow key={check.id} tone={judgeCheck(check)} marks={{ [mark]: check.id }}>
          <p>{check.label}</p>
          <p className="text-caption text-muted">{check.value}</p>
        </AuditRow>
      ))}
    </ul>
  );
}

/**
 * Severity counts only while a check is incomplete, so a finished check of high severity is still
 * good.
 */
function judgeCheck({ complete, severity }: PremiumWeightedCheck): DotTone {
  if (complete) return "good";
  return severity === "high" ? "bad" : "warn";
}
