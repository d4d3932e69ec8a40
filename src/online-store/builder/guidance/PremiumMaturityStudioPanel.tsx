/*
 * Lays out a finished maturity report as a column of titled groups: pillars with score bars, quick
 * actions, benchmarks, user demands and phases. It keeps no state and computes no score. The one
 * way back to the caller is a pressed action, which is handed over whole. Small helpers below give
 * the groups their heading and turn scores and phase statuses into tones and words.
 */
import type { ReactNode } from "react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelHead } from "../controls/panelParts";
import type { PremiumMaturityAction, PremiumMaturityStudio } from "./maturity";

interface PremiumMaturityStudioPanelProps {
  /**
   * Drawn in the order given: no list is sorted or cut here, so the report decides what comes
   * first.
   */
  studio: PremiumMaturityStudio;
  /**
   * Receives the entire action and not just its id, so the caller needn't look it up again.
   */
  onAction: (action: PremiumMaturityAction) => void;
}

/** Shows how complete the store is as a whole, and offers improvements that take one press. */
export function PremiumMaturityStudioPanel({ studio, onAction }: PremiumMaturityStudioPanelProps) {
  const { overallScore, status, summary, pillars, actions, benchmarks, userDemands, phases } = studio;
  // Passed to PanelHead as its title, so the percentage, the status and the badge share the line
  // of the heading.
  const score = (
    <span className="flex items-center gap-2">
      <span className="font-bold text-amount tabular-nums">{overallScore}%</span>
      <span className="flex-1">{status}</span>
      <QuorviStatusBadge>Premium</QuorviStatusBadge>
    </span>
  );
  // A pillar's bar is hidden from screen readers because the badge beside its title gives the same
  // number as text. A score of 0 or 3 draws a bar of 4%, and one of 50 draws 50%. The items of a
  // phase are keyed by their own text, so they have to differ within that phase. Among the groups,
  // the quick actions alone have a sentence for an empty list. The others would show their heading
  // with nothing below it.
  return (
    <div className="flex flex-col gap-5 p-4 text-small">
      <PanelHead eyebrow="Estudio competitivo" title={score} text={summary} />

      <Group title="Pilares Quorvi">
        {pillars.map((pillar) => (
          <PanelCard key={pillar.id} title={pillar.label} aside={<ScoreBadge score={pillar.score} />}>
            <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-surface-2">
              <div className="h-full bg-ink" style={{ width: `${Math.max(SHORTEST_BAR, pillar.score)}%` }} />
            </div>
            <p className="text-muted">{pillar.summary}</p>
          </PanelCard>
        ))}
      </Group>

      <Group title="Acciones rapidas">
        {actions.map((action) => (
          <PanelCard key={action.id} title={action.label}>
            <p className="text-muted">{action.detail}</p>
            <PanelButton onClick={() => onAction(action)} className="self-start">
              {action.actionLabel}
            </PanelButton>
          </PanelCard>
        ))}
        {actions.length === 0 && (
          <p className="text-muted">
            Sin quick wins urgentes. Revisa preview movil, SEO y publica con la revision final.
          </p>
        )}
      </Group>

      <Group title="Benchmark aplicado">
        {benchmarks.map(({ id, label, source, summary: practice, quorviFocus }) => (
          <PanelCard key={id} title={label} aside={<QuorviStatusBadge>{source}</QuorviStatusBadge>}>
            <p className="text-muted">{practice}</p>
            <p>{quorviFocus}</p>
          </PanelCard>
        ))}
      </Group>

      <Group title="Lo que los usuarios suelen pedir">
        {userDemands.map(({ id, label, pain, quorviAnswer }) => (
          <PanelCard key={id} title={label}>
            <p className="text-muted">{pain}</p>
            <p>{quorviAnswer}</p>
          </PanelCard>
        ))}
      </Group>

      <Group title="Plan por fases">
        {phases.map((phase) => (
          <PanelCard
            key={phase.id}
            title={phase.label}
            aside={<QuorviStatusBadge>{PHASE_WORDS[phase.status]}</QuorviStatusBadge>}
            className={phase.status === "current" ? "bg-surface-2" : ""}
          >
            <ul className="text-muted">
              {phase.items.map((item) => (
                <li key={item}>- {item}</li>
              ))}
            </ul>
          </PanelCard>
        ))}
      </Group>
    </div>
  );
}

/**
 * Declared below the panel, which works because the panel reads it while drawing, after the module
 * has loaded. Code that runs during loading couldn't use it from above.
 */
const PHASE_WORDS = { done: "Listo", current: "En curso", next: "Sigue" };

/** The least width in per cent: an empty bar would look like a missing line. */
const SHORTEST_BAR = 4;

function ScoreBadge({ score }: { score: number }) {
  // Meaningful from 60 up, since the next line replaces it below that. So 85 is "success", 70 is
  // "info" and 59 is "warning". Both limits belong to the better tone.
  const goodOrFair = score >= 80 ? "success" : "info";
  return <QuorviStatusBadge tone={score >= 60 ? goodOrFair : "warning"}>{score}%</QuorviStatusBadge>;
}

/**
 * The heading is an h2, so whatever goes inside has to use lower levels to keep the outline of the
 * page in order.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <h2 className="font-semibold text-body">{title}</h2>
      {children}
    </section>
  );
}
