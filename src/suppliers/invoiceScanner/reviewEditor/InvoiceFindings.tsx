import { ArrowUp } from "lucide-react";
import { memo } from "react";
import { STATUS_TONES } from "../../../ui/controls/QuorviStatusBadge";
import { applyRestaurantWording } from "../scannerTexts";
import type { InvoiceDraftIssue } from "../validateInvoiceDraft";
import type { EditedInvoiceLine } from "./editedDraft";
import { findFaultyField, getLineFieldId } from "./lineFields";

interface InvoiceFindingsProps {
  /** From the reader. */
  warnings: readonly string[];
  issues: readonly InvoiceDraftIssue[];
  lines: readonly EditedInvoiceLine[];
  restaurantMode: boolean;
}

/** What to look at before the invoice is confirmed. A finding about a line leads to the field that it means. */
export function InvoiceFindings({ warnings, issues, lines, restaurantMode }: InvoiceFindingsProps) {
  return (
    <div role="status" className="flex flex-col gap-1 empty:hidden">
      {warnings.map((warning) => (
        <Finding key={warning} severity="warning" message={applyRestaurantWording(warning, restaurantMode)} />
      ))}
      {issues.map((issue) => {
        const { code, severity, message, lineIndex = -1 } = issue;
        const field = findFaultyField(issue);
        const line = lines[lineIndex];
        return (
          <Finding
            key={`${lineIndex}-${code}`}
            severity={severity}
            message={applyRestaurantWording(message, restaurantMode)}
            fieldId={line && field && getLineFieldId(line.id, field)}
          />
        );
      })}
    </div>
  );
}

interface FindingProps {
  severity: InvoiceDraftIssue["severity"];
  message: string;
  fieldId?: string;
}

/** There can be hundreds: a letter typed above draws only those that it changes. */
const Finding = memo(function Finding({ severity, message, fieldId }: FindingProps) {
  const look = `rounded-control px-3 py-2 ${STATUS_TONES[severity === "error" ? "danger" : "warning"]}`;
  if (!fieldId) return <p className={look}>{message}</p>;
  return (
    <button
      type="button"
      onClick={() => document.getElementById(fieldId)?.focus()}
      className={`flex min-h-11 items-center gap-2 text-left ${look}`}
    >
      <span className="min-w-0 flex-1">{message}</span>
      <ArrowUp size={16} aria-hidden className="shrink-0" />
    </button>
  );
});
