/*
 * Draws the column of buttons that switches between the designer's tools. The rail keeps no state:
 * a press only reports the tool's id, and the button looks pressed once the parent passes that id
 * back as the panel. The tools and their order come from premiumBuilderPanelTabs.
 */
import { memo } from "react";
import { type PremiumBuilderPanelId, premiumBuilderPanelTabs } from "./builderTables";

interface BuilderRailProps {
  panel: PremiumBuilderPanelId;
  /**
   * Should stay the same function between renders, or `memo` can't spare the rail from being drawn
   * again.
   */
  onChoose: (panel: PremiumBuilderPanelId) => void;
}

/** Space that separates the tools which add to a page, those which change it and those which look after it. */
const SPACE_BELOW: Partial<Record<PremiumBuilderPanelId, string>> = {
  insert: "mb-1 border-line border-b pb-1",
  templates: "mb-3",
};

/** The list of the designer's tools. */
export const BuilderRail = memo(function BuilderRail({ panel, onChoose }: BuilderRailProps) {
  // A tool without an entry in SPACE_BELOW gets no class, and so no gap below it.
  return (
    <nav
      aria-label="Herramientas"
      className="flex min-w-19 shrink-0 flex-col overflow-y-auto border-line border-r bg-surface p-1.5"
    >
      {premiumBuilderPanelTabs.map(({ id, label, icon: Icon }) => {
        const isChosen = id === panel;
        return (
          <div key={id} className={SPACE_BELOW[id]}>
            <button
              type="button"
              title={label}
              aria-pressed={isChosen}
              onClick={() => onChoose(id)}
              className={`flex min-h-13 w-full flex-col items-center justify-center gap-1 rounded-control px-0.5 font-medium text-caption ${isChosen ? "bg-chosen text-on-chosen" : "text-muted hover:bg-surface-2 hover:text-ink"}`}
            >
              <Icon size={18} strokeWidth={1.8} aria-hidden />
              {label}
            </button>
          </div>
        );
      })}
    </nav>
  );
});
