/*
 * Shows the draft's own warnings first and then the issues it is given. findFaultyFieldId turns an
 * issue's code and line into the id of an input; a Finding with an id becomes a button that moves
 * the focus there, and one without stays plain text. This works because the line cards and the
 * totals build their ids with the same helpers.
 */
import { ChevronRight } from "lucide-react";
import { memo } from "react";
import { STATUS_TONES } from "../../../ui/controls/statusTones";
import { applyRestaurantWording } from "../scannerTexts";
import type { InvoiceDraftIssue } from "../validateInvoiceDraft";
import type { EditedInvoiceDraft } from "./editedDraft";
import { findFaultyFieldId } from "./faultyFields";

interface InvoiceFindingsProps {
  draft: EditedInvoiceDraft;
  issues: readonly InvoiceDraftIssue[];
  restaurantMode: boolean;
}

/** Lists what has to be checked before the invoice can be confirmed. */
export function InvoiceFindings({ draft, issues, restaurantMode }: InvoiceFindingsProps) {
  // An issue's key joins its line and its code, such as "2-invalid-quantity", since one code can
  // occur in several lines.
  return (
    <div role="status" className="flex flex-col gap-1">
      {draft.warnings.map((warning) => (
        <Finding key={warning} severity="warning" message={applyRestaurantWording(warning, restaurantMode)} />
      ))}
      {issues.map((issue) => (
        <Finding
          key={`${issue.lineIndex}-${issue.code}`}
          severity={issue.severity}
          message={applyRestaurantWording(issue.message, restaurantMode)}
          fieldId={findFaultyFieldId(issue, draft.lines)}
        />
      ))}
    </div>
  );
}

/**
 * These props are all strings, so memo's shallow comparison recognises an unchanged finding even
 * though the list passes them anew each time.
 */
interface FindingProps {
  severity: InvoiceDraftIssue["severity"];
  message: string;
  /** The id of the field that the finding links to. */
  fieldId?: string;
  className?: string;
}

/** Shows one finding. There can be hundreds, so typing redraws only those that change. */
export const Finding = memo(function Finding({ severity, message, fieldId, className = "" }: FindingProps) {
  const look = `rounded-control px-3 py-2 ${STATUS_TONES[severity === "error" ? "danger" : "warning"]} ${className}`;
  if (!fieldId) return <p className={look}>{message}</p>;
  return (
    <button
      type="button"
      onClick={() => document.getElementById(fieldId)?.focus()}
      className={`flex min-h-11 items-center gap-2 text-left ${look}`}
    >
      <span className="min-w-0 flex-1">{message}</span>
      <ChevronRight size={16} aria-hidden className="shrink-0" />
    </button>
  );
});
