import { type PremiumSectionType, premiumSectionTypeLabels } from "../../../store-design/sectionTypes";
import { premiumSectionTypeIcons } from "../builderTables";

interface SectionSummaryProps {
  type: PremiumSectionType;
  name: string;
  /** The section's number, in a numbered list. */
  order?: number;
  /** A further detail, in a word or two. */
  note?: string;
}

/** One section in a list. Its type stands below its name, unless the two are the same. */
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
