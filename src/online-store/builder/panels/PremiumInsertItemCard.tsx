/*
 * Draws one kind of section that can be inserted, as a single large button with an icon, a label
 * and a description. It reports the type of the item and leaves the inserting to its parent.
 */
import { Plus } from "lucide-react";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { premiumSectionTypeIcons } from "../builderTables";

export interface PremiumInsertItem {
  type: PremiumSectionType;
  label: string;
  description: string;
}

interface PremiumInsertItemCardProps {
  item: PremiumInsertItem;
  onInsert: (type: PremiumSectionType) => void;
}

export function PremiumInsertItemCard({ item, onInsert }: PremiumInsertItemCardProps) {
  const { type, label, description } = item;
  // The capital letter matters: JSX would take a lower-case name for an HTML tag. The table needs
  // an entry for each type that is offered, as there is no fallback icon and React can't render
  // undefined as a component.
  const Icon = premiumSectionTypeIcons[type];
  return (
    <button
      type="button"
      onClick={() => onInsert(type)}
      data-premium-builder-insert-item={type}
      className="group flex min-w-0 flex-col items-start gap-1 rounded-control border border-line bg-surface p-2.5 text-left hover:border-ink"
    >
      <Icon size={18} strokeWidth={1.8} className="text-muted group-hover:text-ink" aria-hidden />
      <span className="max-w-full break-words font-medium text-small">{label}</span>
      <span className="text-caption text-muted">{description}</span>
      <span className="mt-auto inline-flex items-center gap-1 pt-1 font-medium text-caption">
        <Plus size={13} aria-hidden /> Insertar
      </span>
    </button>
  );
}
