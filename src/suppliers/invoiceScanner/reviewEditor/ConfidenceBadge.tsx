/*
 * Turns a numeric confidence into a badge: confidenceLevelOf sorts the number into a level, and
 * the level picks the word and the tone.
 */
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../../ui/controls/statusTones";
import { confidenceLevelOf } from "../../invoiceReader/draftLine";
import type { ConfidenceLevel } from "../../invoiceReader/limits";

/**
 * "low" and "none" look the same on purpose of this table, and the Record type makes a new level
 * fail to compile until it has a look.
 */
const looks: Record<ConfidenceLevel, { word: string; tone: StatusTone }> = {
  high: { word: "Alta", tone: "success" },
  medium: { word: "Media", tone: "warning" },
  low: { word: "Baja", tone: "danger" },
  none: { word: "Baja", tone: "danger" },
};

/** Shows how certain a value was read. */
export function ConfidenceBadge({ label, confidence }: { label: string; confidence: number }) {
  const { word, tone } = looks[confidenceLevelOf(confidence)];
  return (
    <QuorviStatusBadge tone={tone} className="shrink-0">
      {label} {word}
    </QuorviStatusBadge>
  );
}
