/*
 * Turns the presets of a section type into buttons, each of which writes a whole set of values
 * into the section. The list comes from the type alone, so a type without presets shows no card. A
 * click sends the general settings first and then one patch per device, all inside a single
 * inOneStep call. Nothing is kept here: the result comes back through the document.
 */
import { memo } from "react";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { useOneStep } from "../controls/oneStep";
import { PanelCard } from "../controls/panelParts";
import { getPremiumSectionContentPresets, type PremiumSectionContentPreset } from "./contentPresets";
import type { InspectorActions } from "./inspectorProps";

interface QuickPresetsProps extends Pick<InspectorActions, "onSectionSettingsPatch" | "onResponsivePatch"> {
  sectionId: string;
  type: PremiumSectionType;
}

/** Offers finished contents that are inserted at once. They can be undone, and visitors don't see them yet. */
export const QuickPresets = memo(function QuickPresets(props: QuickPresetsProps) {
  const { sectionId, type, onSectionSettingsPatch, onResponsivePatch } = props;
  const inOneStep = useOneStep();
  const presets = getPremiumSectionContentPresets(type);
  // Stays below the hook call, because React needs the same hooks to run in the same order on
  // every render.
  if (presets.length === 0) return null;
  // Many devices or none may be overridden: a preset for two devices makes one settings call and
  // two responsive calls. Without the empty default, Object.entries would throw for a preset that
  // has no overrides.
  const apply = ({ settings, responsive = {} }: PremiumSectionContentPreset) =>
    inOneStep(() => {
      onSectionSettingsPatch(sectionId, settings);
      for (const [device, override] of Object.entries(responsive)) {
        onResponsivePatch(sectionId, device as PremiumBreakpoint, override);
      }
    });
  return (
    <PanelCard
      title="Disenos rapidos"
      text="Aplica estructura profesional a esta seccion sin publicar."
      data-premium-builder-section-quick-presets="true"
    >
      <div className="grid grid-cols-2 gap-1.5">
        {presets.map((preset) => (
          <button
            key={preset.id}
            type="button"
            data-premium-builder-section-quick-preset={preset.id}
            onClick={() => apply(preset)}
            className="flex min-w-0 flex-col rounded-control border border-line p-2.5 text-left hover:border-ink"
          >
            <span className="font-medium text-small">{preset.label}</span>
            <span className="text-caption text-muted">{preset.description}</span>
          </button>
        ))}
      </div>
    </PanelCard>
  );
});
