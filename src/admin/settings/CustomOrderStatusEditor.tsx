import { ArrowDown, ArrowUp, Eye, EyeOff, type LucideIcon, Plus } from "lucide-react";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { ColorPicker } from "../../ui/images/ColorPicker";
import {
  changeStatus,
  createStatus,
  isOnlyVisibleStatus,
  moveStatus,
  showTypedStatuses,
} from "./customOrderStatusEdits";
import type { CustomOrderValues } from "./fields/customOrderSettings";
import type { ModuleValues } from "./fields/moduleSettings";

type StatusEditorValues = CustomOrderValues & Pick<ModuleValues, "customOrdersEnabled" | "customOrdersModuleHidden">;

/** Edits the states through which the store's made-to-order work goes. */
export default function CustomOrderStatusEditor(props: SettingsSectionProps<StatusEditorValues>) {
  const { values, change, showNotification } = props;
  const { customOrderSettings, customOrdersEnabled, customOrdersModuleHidden } = values;
  const statuses = showTypedStatuses(customOrderSettings.statuses);
  const keep = (next: CustomOrderStatus[]) =>
    change({ customOrderSettings: { ...customOrderSettings, statuses: next } });

  const switchVisibility = (status: CustomOrderStatus) => {
    if (isOnlyVisibleStatus(statuses, status)) {
      showNotification("Debe quedar al menos un estado visible para los encargos.", "error");
      return;
    }
    keep(changeStatus(statuses, status.id, { hidden: !status.hidden }));
  };
  const isInUse = customOrdersEnabled && !customOrdersModuleHidden;
  return (
    <SettingsBlock
      title="Pedidos por encargo"
      text={`Configura estados, colores y orden operativo.${isInUse ? "" : " Los encargos están apagados: actívalos en Modulos."}`}
    >
      <ul className="flex flex-col gap-3">
        {statuses.map((status, place) => (
          <StatusRow
            key={status.id}
            status={status}
            isFirst={place === 0}
            isLast={place === statuses.length - 1}
            isOnlyVisible={isOnlyVisibleStatus(statuses, status)}
            onRename={(label) => keep(statuses.map((each) => (each === status ? { ...each, label } : each)))}
            onChange={(changes) => keep(changeStatus(statuses, status.id, changes))}
            onMove={(step) => keep(moveStatus(statuses, status.id, step))}
            onSwitchVisibility={() => switchVisibility(status)}
          />
        ))}
      </ul>
      <QuorviSecondaryButton icon={Plus} onClick={() => keep(createStatus(statuses))}>
        Crear estado
      </QuorviSecondaryButton>
    </SettingsBlock>
  );
}

interface StatusRowProps {
  status: CustomOrderStatus;
  isFirst: boolean;
  isLast: boolean;
  isOnlyVisible: boolean;
  /** Called on each key press. */
  onRename: (label: string) => void;
  onChange: (changes: Partial<CustomOrderStatus>) => void;
  onMove: (step: -1 | 1) => void;
  onSwitchVisibility: () => void;
}

function StatusRow({ status, onRename, onChange, onMove, ...row }: StatusRowProps) {
  const { label, color, initial, final, hidden } = status;
  const [verb, where] = hidden ? ["Mostrar", "Mostrar en encargos"] : ["Ocultar", "Ocultar en encargos"];
  return (
    <li
      className={`flex flex-col gap-1 rounded-control border border-line p-2 ${hidden ? "bg-surface-2 text-muted" : ""}`}
    >
      <div className="flex items-center gap-2">
        <ColorPicker
          label={`Color de ${label || "estado"}`}
          value={color}
          onChange={(chosen) => onChange({ color: chosen })}
        />
        <input
          aria-label="Nombre del estado"
          value={label}
          onChange={({ target }) => onRename(target.value)}
          className={`min-w-0 flex-1 ${FIELD_STYLE}`}
        />
      </div>
      <div className="flex items-center gap-3 pl-1">
        <QuorviCheckbox
          label="Inicial"
          checked={initial}
          disabled={hidden}
          onChange={({ target }) => onChange({ initial: target.checked, final: false })}
        />
        <QuorviCheckbox
          label="Final"
          checked={final}
          disabled={hidden}
          onChange={({ target }) => onChange({ final: target.checked, initial: false })}
        />
        <div className="ml-auto flex">
          <RowButton
            icon={hidden ? EyeOff : Eye}
            title={where}
            label={`${verb} estado ${label}`}
            disabled={row.isOnlyVisible}
            onClick={row.onSwitchVisibility}
          />
          <RowButton
            icon={ArrowUp}
            title="Subir"
            label={`Subir ${label}`}
            disabled={row.isFirst}
            onClick={() => onMove(-1)}
          />
          <RowButton
            icon={ArrowDown}
            title="Bajar"
            label={`Bajar ${label}`}
            disabled={row.isLast}
            onClick={() => onMove(1)}
          />
        </div>
      </div>
      {hidden && <p className="px-1 text-small">Oculto en los procesos de encargos</p>}
    </li>
  );
}

interface RowButtonProps {
  icon: LucideIcon;
  title: string;
  label: string;
  disabled: boolean;
  onClick: () => void;
}

function RowButton({ icon: Icon, label, ...button }: RowButtonProps) {
  return (
    <button
      {...button}
      type="button"
      aria-label={label}
      className="grid h-11 w-8 shrink-0 place-items-center text-muted enabled:hover:text-ink disabled:opacity-40"
    >
      <Icon size={18} aria-hidden />
    </button>
  );
}
