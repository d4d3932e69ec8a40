/*
 * Draws a round button and, while the assistant is open, a panel above it with a score,
 * suggestions and a readiness block. Whether it is open is kept by the parent: the button and the
 * Escape key both report through the same callback and wait for the new prop. The report arrives
 * finished, so this code merely turns its priorities, statuses and checks into words and colours.
 * A pressed suggestion goes back to the parent whole, and the parent decides what opens.
 */
import { ListChecks } from "lucide-react";
import { type KeyboardEvent, memo, useId, useRef } from "react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../../ui/controls/statusTones";
import { PanelButton } from "../controls/PanelButton";
import { PanelHead } from "../controls/panelParts";
import type { PremiumAiReadiness } from "./aiReadiness";
import type { PremiumAssistantReport, PremiumAssistantSuggestion } from "./assistant";

interface PremiumBuilderAssistantProps {
  /**
   * AssistantCorner builds this from deferred values, so it can be a moment behind the design on
   * the page.
   */
  assistant: PremiumAssistantReport;
  open: boolean;
  /**
   * Serves for opening and closing alike and carries no wanted state, so a caller has to know the
   * current one first. The timer in AssistantCorner calls it too.
   */
  onToggle: () => void;
  /**
   * AssistantCorner passes a function that takes a PremiumGuidancePlace, so a suggestion has to
   * keep the fields of a place.
   */
  onApplySuggestion: (suggestion: PremiumAssistantSuggestion) => void;
}

/**
 * Each entry is spread into a badge, so its keys have to be named like the badge's props. The
 * Record type makes a new priority fail to compile until it has a tone and a word here.
 */
const PRIORITIES: Record<PremiumAssistantSuggestion["priority"], { tone: StatusTone; label: string }> = {
  high: { tone: "danger", label: "Alta" },
  medium: { tone: "warning", label: "Media" },
  low: { tone: "neutral", label: "Baja" },
};

/**
 * Lists what is missing, the most important first. Each entry leads to where it can be fixed. The list floats over the
 * page.
 */
export const PremiumBuilderAssistant = memo(function PremiumBuilderAssistant(props: PremiumBuilderAssistantProps) {
  const { assistant, open, onToggle, onApplySuggestion } = props;
  // The list draws the suggestions in the order given, while the bubble on the button shows
  // suggestionCount, a separate value of the report. Likewise canPublish isn't derived from the
  // score here: 80% can stand beside "Pendiente".
  const { title, summary, score, canPublish, suggestions, suggestionCount, aiReadiness } = assistant;
  // Ties the button's aria-controls to the panel, with an id that stays unique on the page.
  const panelId = useId();
  const toggleRef = useRef<HTMLButtonElement>(null);
  // Bound to the panel and to the button, because the button lies outside the panel and its key
  // presses don't bubble through it.
  const closeByKey = (event: KeyboardEvent) => {
    // While the list is closed, Escape passes on untouched. Without this test, the key pressed on
    // the closed button would open the list.
    if (event.key !== "Escape" || !open) return;
    // "Escape" closes only the list, and not the designer around it.
    event.preventDefault();
    onToggle();
    // The pressed key may have come from a button inside the panel, which vanishes on closing and
    // would take the focus with it. The toggle is drawn in both states, so it can receive the
    // focus.
    toggleRef.current?.focus();
  };
  // The panel is removed when closed, which is why aria-controls is then left out. It may shrink
  // and scroll within the height that the corner allows, while the button keeps its size. The
  // score badge turns green at 75, so 74 still warns.
  return (
    <div className="flex min-h-0 flex-col items-end gap-2">
      {open && (
        <section
          id={panelId}
          aria-label="Asistente"
          onKeyDown={closeByKey}
          className="flex min-h-0 w-88 max-w-full flex-col gap-3 overflow-y-auto rounded-sheet border border-line bg-surface p-4 text-small shadow-lg"
        >
          <div>
            <PanelHead eyebrow="Asistente local" title={title} text={summary} />
            <div className="mt-2 flex flex-wrap gap-1.5">
              <QuorviStatusBadge tone={score >= 75 ? "success" : "warning"}>Calidad {score}%</QuorviStatusBadge>
              {canPublish ? (
                <QuorviStatusBadge tone="success">Publicable</QuorviStatusBadge>
              ) : (
                <QuorviStatusBadge>Pendiente</QuorviStatusBadge>
              )}
            </div>
          </div>
          {suggestions.length > 0 ? (
            <ul className="divide-y divide-line border-line border-y">
              {suggestions.map((suggestion) => (
                <li key={suggestion.id} className="flex flex-col items-start gap-1.5 py-3">
                  <div className="flex w-full items-start justify-between gap-2">
                    <h3 className="font-semibold">{suggestion.title}</h3>
                    <QuorviStatusBadge {...PRIORITIES[suggestion.priority]} />
                  </div>
                  <p className="text-muted">{suggestion.detail}</p>
                  <PanelButton onClick={() => onApplySuggestion(suggestion)}>{suggestion.actionLabel}</PanelButton>
                </li>
              ))}
            </ul>
          ) : (
            <p>
              No hay recomendaciones urgentes. Abre la vista previa responsive y confirma publicacion desde la revision
              final.
            </p>
          )}
          <AiReadiness {...aiReadiness} />
          <p className="text-caption text-muted">
            Sin IA externa, sin tokens, sin llamadas remotas. Solo checklist local de Quorvi.
          </p>
        </section>
      )}
      <button
        ref={toggleRef}
        type="button"
        aria-expanded={open}
        aria-controls={open ? panelId : undefined}
        onClick={onToggle}
        onKeyDown={closeByKey}
        className="flex h-11 shrink-0 items-center gap-2 rounded-full border border-line bg-surface px-4 font-semibold text-small shadow-lg hover:border-ink"
      >
        <ListChecks size={18} aria-hidden />
        Asistente
        {suggestionCount > 0 && (
          <span className="grid min-w-5 place-items-center rounded-full bg-chosen px-1.5 text-caption text-on-chosen tabular-nums">
            {suggestionCount}
          </span>
        )}
      </button>
    </div>
  );
});

/**
 * The first four checks in the report's order are shown. A fifth is left out, whatever its
 * severity.
 */
const SHOWN_CHECKS = 4;
/**
 * The keys have to match the statuses of the readiness report, since the badge looks its word up
 * by status.
 */
const READINESS_WORDS = {
  disabled: "Desactivada",
  review_required: "Por revisar",
  ready_for_review: "Lista para revisar",
};

/** Collapsed at first, since it changes nothing for somebody who designs a page today. */
function AiReadiness({ label, summary, status, checks }: PremiumAiReadiness) {
  return (
    <details className="rounded-card bg-surface-2 px-3 py-2">
      <summary className="cursor-pointer">
        <span className="text-muted">IA futura</span> · <span className="font-medium">{label}</span>
      </summary>
      <p className="mt-2 text-muted">{summary}</p>
      <QuorviStatusBadge className="my-2 bg-surface!">{READINESS_WORDS[status]}</QuorviStatusBadge>
      <ul className="flex flex-col gap-1">
        {checks.slice(0, SHOWN_CHECKS).map((check) => (
          <li key={check.id} className="flex items-baseline gap-2">
            <span aria-hidden className={`size-2 shrink-0 rounded-full ${getDotColour(check)}`} />
            {check.label}
          </li>
        ))}
      </ul>
    </details>
  );
}

/**
 * Completion is decided first: a blocking check that is complete gets the good colour. Severity
 * matters just for open checks, where blocking is bad and the rest is a warning.
 */
function getDotColour({ complete, severity }: PremiumAiReadiness["checks"][number]): string {
  if (complete) return "bg-good";
  return severity === "blocking" ? "bg-bad" : "bg-warn";
}
