import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { getTeamProfileRoleLabel, type ProfileRole } from "../../core/rules/profiles";
import {
  detectRestaurantStaffPreset,
  findRestaurantStaffPreset,
  restaurantStaffPresets,
} from "../../restaurant/staff/staffPresets";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { changeJob, changeRole, type RoleAccess } from "./profilePermissions";

interface RoleFieldProps {
  access: RoleAccess;
  /** The permissions that can be given together with a role. */
  selectableProfilePermissions: readonly string[];
  restaurantMode: boolean;
  /** The title of the note about a job in a restaurant. */
  presetTitle?: string;
  disabled?: boolean;
  onChange?: (access: RoleAccess) => void;
}

const ROLES: readonly ProfileRole[] = ["sales", "seller", "master"];

/** Chooses somebody's role in the store. In a restaurant this is a job, which brings its own permissions. */
export function RoleField(props: RoleFieldProps) {
  const { access, selectableProfilePermissions, restaurantMode, presetTitle = "Preset", disabled, onChange } = props;
  const { language, translate } = useQuorviLanguage();
  const label = restaurantMode
    ? translate("Función en el restaurante", "Restaurant role")
    : translate("Rol del perfil", "Profile role");
  const options = restaurantMode
    ? restaurantStaffPresets.map((preset) => ({
        value: preset.id as string,
        label: translate(preset.label, preset.englishLabel),
      }))
    : ROLES.map((role) => ({ value: role as string, label: getTeamProfileRoleLabel(role, false, language) }));
  const choose = (value: string) =>
    onChange?.(
      restaurantMode
        ? changeJob(access, value, selectableProfilePermissions)
        : changeRole(access, value as ProfileRole, selectableProfilePermissions),
    );
  const presetId = detectRestaurantStaffPreset(access);
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">{label}</span>
      <QuorviSelect
        ariaLabel={label}
        modalTitle={label}
        value={restaurantMode ? presetId : access.role}
        options={options}
        disabled={disabled}
        onChange={choose}
      />
      {restaurantMode && <PresetNote title={presetTitle} presetId={presetId} />}
    </div>
  );
}

function PresetNote({ title, presetId }: { title: string; presetId: string }) {
  const { translate } = useQuorviLanguage();
  const preset = findRestaurantStaffPreset(presetId);
  return (
    <p role="status" className="rounded-control bg-surface-2 px-3 py-2 text-small">
      <span className="block font-medium">
        {`${title}: ${preset ? translate(preset.label, preset.englishLabel) : translate("Equipo", "Team")}`}
      </span>
      <span className="text-muted">
        {preset
          ? translate(preset.description, preset.englishDescription)
          : translate(
              "Forma parte del equipo operativo del restaurante.",
              "This profile is part of the restaurant operations team.",
            )}
      </span>
    </p>
  );
}
