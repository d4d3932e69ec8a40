/*
 * Shows the settings that a section can have per device: hidden, spacing and columns. The outer
 * component picks the overrides for the builder's current device mode and passes them as separate
 * values to a memoised inner one, which draws the card. A change goes out with the section's id,
 * the device and the changed field. Choosing another device asks the parent to change the
 * builder's mode, and the card then shows the values of that device.
 */
import { memo } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBreakpointOverride, PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import { premiumBuilderViewports } from "../builderTables";
import { PremiumField, PremiumTextInput } from "../controls/fields";
import { PanelCard } from "../controls/panelParts";
import { CheckRow, SelectField } from "../inspector/InspectorParts";
import type { InspectorActions } from "../inspector/inspectorProps";

interface PremiumBuilderDeviceViewPanelProps extends Pick<InspectorActions, "onDeviceMode" | "onResponsivePatch"> {
  builder: PremiumBuilder;
  section: PremiumBuilderSection | undefined;
}

/**
 * The empty value stands for no override of its own; DeviceView turns a missing spacing into it,
 * which selects "Heredado".
 */
const SPACINGS = [
  { value: "", label: "Heredado" },
  { value: "compact", label: "Compacto" },
  { value: "balanced", label: "Balanceado" },
  { value: "airy", label: "Amplio" },
];

/**
 * The section types whose card offers a number of columns. The set decides about the field alone:
 * a columns value on another type is neither shown nor cleared.
 */
const WITH_COLUMNS: ReadonlySet<PremiumSectionType> = new Set([
  "categories",
  "featuredProducts",
  "catalog",
  "benefits",
]);

/** Edits what differs in a section on the kind of screen that the canvas shows. */
export function PremiumBuilderDeviceViewPanel({ builder, section, ...actions }: PremiumBuilderDeviceViewPanelProps) {
  // With no section selected nothing is drawn. The check has to come before section is taken
  // apart, which would throw on undefined.
  if (!section) return null;
  const { id, type, locked, responsive } = section;
  // Needs an entry in responsive for the current device mode, as a missing one would throw here.
  // An empty object will do and gives three undefined values.
  const { hidden, spacing, columns } = responsive[builder.deviceMode];
  // The values go over one by one because memo compares props shallowly. Passing section itself
  // would defeat it, since an edit that replaces the section brings a new object. The two
  // callbacks have to keep their identity for the same reason.
  return (
    <DeviceView
      {...actions}
      id={id}
      type={type}
      locked={locked}
      hidden={hidden}
      spacing={spacing}
      columns={columns}
      deviceMode={builder.deviceMode}
    />
  );
}

interface DeviceViewProps
  extends Pick<InspectorActions, "onDeviceMode" | "onResponsivePatch">,
    Pick<PremiumBuilderSection, "id" | "type" | "locked">,
    PremiumBreakpointOverride {
  deviceMode: PremiumBreakpoint;
}

/** `memo` spares it from being redrawn while somebody types into the section. */
const DeviceView = memo(function DeviceView(props: DeviceViewProps) {
  const { id: sectionId, type, locked, deviceMode, onDeviceMode, onResponsivePatch } = props;
  // Turns missing overrides into values that the controls can show: an unticked box, "Heredado",
  // and an empty number field with its "Auto" placeholder. Nothing is written until the owner uses
  // a control.
  const { hidden = false, spacing = "", columns = "" } = props;
  // Adds the section and the shown device, so a control names just its own field: ticking the box
  // sends { hidden: true } for this deviceMode alone. Columns go out as the text of the input, so
  // an emptied field sends "" and not a number.
  const patch = (changes: Parameters<typeof onResponsivePatch>[2]) => onResponsivePatch(sectionId, deviceMode, changes);
  // A locked section gets no checkbox for hiding it, but its spacing, and its columns where the
  // type has them, stay editable.
  return (
    <PanelCard
      title="Vista por dispositivo"
      text="Ajustes para computador, tablet y movil."
      data-premium-builder-responsive-inspector="true"
      aside={
        <fieldset className="flex shrink-0 rounded-control bg-surface-2 p-0.5">
          <legend className="sr-only">Dispositivo</legend>
          {premiumBuilderViewports.map(({ id, label, icon: Icon }) => (
            <button
              key={id}
              type="button"
              title={label}
              aria-label={label}
              aria-pressed={id === deviceMode}
              onClick={() => onDeviceMode(id)}
              className={`grid size-8 place-items-center rounded-[6px] pointer-coarse:size-11 ${id === deviceMode ? "bg-chosen text-on-chosen" : "text-muted hover:text-ink"}`}
            >
              <Icon size={16} aria-hidden />
            </button>
          ))}
        </fieldset>
      }
    >
      {!locked && (
        <CheckRow
          label={`Ocultar en ${deviceMode}`}
          checked={hidden}
          onChange={(checked) => patch({ hidden: checked })}
        />
      )}
      <div className="grid grid-cols-2 items-start gap-2">
        <SelectField
          label="Espaciado"
          value={spacing}
          options={SPACINGS}
          onChange={(chosen) => patch({ spacing: chosen })}
        />
        {WITH_COLUMNS.has(type) && (
          <PremiumField label="Columnas">
            {/* The key makes the field read the value again when the screen changes, even while it has the focus. */}
            <PremiumTextInput
              key={deviceMode}
              type="number"
              min={1}
              max={4}
              placeholder="Auto"
              value={columns}
              onChange={({ target }) => patch({ columns: target.value })}
            />
          </PremiumField>
        )}
      </div>
    </PanelCard>
  );
});
