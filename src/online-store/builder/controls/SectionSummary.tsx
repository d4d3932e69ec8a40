import { type PremiumSectionType, premiumSectionTypeLabels } from "../../../store-design/sectionTypes";
import { premiumSectionTypeIcons } from "../builderTables";

interface SectionSummaryProps {
  type: PremiumSectionType;
  name: string;
  /** In a numbered list. */
  order?: number;
  /** What else there is to know, in a word. */
  note?: string;
}

/** A section in a list. Its kind stands below its name, unless the name says it. */
export function SectionSummary({ type, name, order, note }: SectionSummaryProps) {
  const Icon = premiumSectionTypeIcons[type];
  const kind = premiumSectionTypeLabels[type];
  const details = [name === kind ? "" : kind, note].filter(Boolean).join(" - ");
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <Icon size={16} aria-hidden className="shrink-0 text-muted" />
      <span className="min-w-0">
        <span className="block truncate font-medium text-small">
          {order !== undefined && `${order}. `}
          {name}
        </span>
        {details && <span className="block text-caption text-muted">{details}</span>}
      </span>
    </span>
  );
}
