import type { ReactNode } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { ProgressBar } from "../../../ui/feedback/ProgressBar";
import type { PremiumMaturityAction, PremiumMaturityStudio } from "./maturity";

interface PremiumMaturityStudioPanelProps {
  studio: PremiumMaturityStudio;
  onAction: (action: PremiumMaturityAction) => void;
}

/** How far the store has come as a whole, and what makes it better at one press. */
export function PremiumMaturityStudioPanel({ studio, onAction }: PremiumMaturityStudioPanelProps) {
  const { overallScore, status, summary, pillars, actions, benchmarks, userDemands, phases } = studio;
  return (
    <div className="flex flex-col gap-5 p-4">
      <header>
        <p className="font-medium text-caption text-muted uppercase tracking-wide">Estudio competitivo</p>
        <div className="mt-1 flex flex-wrap items-center gap-2">
          <p className="font-bold text-amount tabular-nums">{overallScore}%</p>
          <p className="flex-1 font-semibold">{status}</p>
          <QuorviStatusBadge>Premium</QuorviStatusBadge>
        </div>
        <p className="mt-1 text-muted text-small">{summary}</p>
      </header>

      <Group title="Pilares Quorvi">
        {pillars.map((pillar) => (
          <Card key={pillar.id} title={pillar.label} note={<ScoreBadge score={pillar.score} />}>
            <ProgressBar
              label={pillar.label}
              percent={Math.max(SHORTEST_BAR, pillar.score)}
              className="h-1.5 rounded-full bg-surface-2 text-ink"
            />
            <p className="text-muted">{pillar.summary}</p>
          </Card>
        ))}
      </Group>

      <Group title="Acciones rapidas">
        {actions.map((action) => (
          <Card key={action.id} title={action.label}>
            <p className="text-muted">{action.detail}</p>
            <QuorviSecondaryButton
              onClick={() => onAction(action)}
              className="min-h-9! self-start text-small pointer-coarse:min-h-11!"
            >
              {action.actionLabel}
            </QuorviSecondaryButton>
          </Card>
        ))}
        {actions.length === 0 && (
          <p className="text-muted text-small">
            Sin quick wins urgentes. Revisa preview movil, SEO y publica con la revision final.
          </p>
        )}
      </Group>

      <Group title="Benchmark aplicado">
        {benchmarks.map(({ id, label, source, summary: practice, quorviFocus }) => (
          <Card key={id} title={label} note={<QuorviStatusBadge>{source}</QuorviStatusBadge>}>
            <p className="text-muted">{practice}</p>
            <p>{quorviFocus}</p>
          </Card>
        ))}
      </Group>

      <Group title="Lo que los usuarios suelen pedir">
        {userDemands.map(({ id, label, pain, quorviAnswer }) => (
          <Card key={id} title={label}>
            <p className="text-muted">{pain}</p>
            <p>{quorviAnswer}</p>
          </Card>
        ))}
      </Group>

      <Group title="Plan por fases">
        {phases.map((phase) => (
          <Card
            key={phase.id}
            title={phase.label}
            note={<QuorviStatusBadge>{phase.status}</QuorviStatusBadge>}
            isCurrent={phase.status === "current"}
          >
            <ul className="text-muted">
              {phase.items.map((item) => (
                <li key={item}>- {item}</li>
              ))}
            </ul>
          </Card>
        ))}
      </Group>
    </div>
  );
}

/** In per cent: an empty bar would look like a line that is missing. */
const SHORTEST_BAR = 4;

function ScoreBadge({ score }: { score: number }) {
  const goodOrFair = score >= 80 ? "success" : "info";
  return <QuorviStatusBadge tone={score >= 60 ? goodOrFair : "warning"}>{score}%</QuorviStatusBadge>;
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <h2 className="font-semibold">{title}</h2>
      {children}
    </section>
  );
}

interface CardProps {
  title: string;
  note?: ReactNode;
  isCurrent?: boolean;
  children: ReactNode;
}

function Card({ title, note, isCurrent = false, children }: CardProps) {
  return (
    <div
      className={`flex flex-col gap-1.5 rounded-card border p-3 text-small ${isCurrent ? "border-ink" : "border-line"}`}
    >
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-semibold">{title}</h3>
        {note}
      </div>
      {children}
    </div>
  );
}
