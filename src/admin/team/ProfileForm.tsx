import { ImagePlus, Trash2 } from "lucide-react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeCredentialMode } from "../../core/rules/credentials";
import { listHeldPermissions } from "../../core/rules/permissions";
import { getProfilePhoto, type TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { CredentialField } from "./CredentialField";
import { PermissionList } from "./PermissionList";
import { ProfileAvatar } from "./ProfileAvatar";
import { ProfilePhotoInput } from "./ProfilePhotoInput";
import { isOfferedTo, listSelectablePermissions } from "./profilePermissions";
import { RoleField } from "./RoleField";
import type { ProfileDraft, TeamServices } from "./teamActions";

interface ProfileFormProps extends Pick<TeamServices, "editor" | "showNotification"> {
  /** The store, including settings that aren't saved yet. */
  store: StoreRecord;
  draft: ProfileDraft;
  onChange: (change: Partial<ProfileDraft>) => void;
  credential: string;
  onCredentialChange: (credential: string) => void;
  /** True when an empty field keeps the profile's PIN or password. */
  keepsCredential?: boolean;
  isNew?: boolean;
  /** True for a profile that has to remain an administrator. */
  isAccessFixed?: boolean;
}

/** The form of a profile, for new ones and existing ones. */
export function ProfileForm(props: ProfileFormProps) {
  const { store, editor, draft, onChange, isNew = false, isAccessFixed = false } = props;
  const restaurantMode = isRestaurantModeEnabled(store);
  const selectableProfilePermissions = listSelectablePermissions(editor, store);
  const example = restaurantMode ? "Nombre (ej. Cocina 1)" : "Nombre (ej. Caja 1)";
  return (
    <div className="@container flex flex-col gap-4">
      <div className="grid items-start gap-4 @lg:grid-cols-2">
        <QuorviTextField
          label="Nombre"
          required
          placeholder={isNew ? example : undefined}
          value={draft.name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
        <CredentialField
          mode={normalizeCredentialMode(store.profileSecurityMode)}
          required={!props.keepsCredential}
          hint={props.keepsCredential && "Vacío conserva la clave actual."}
          value={props.credential}
          onChange={props.onCredentialChange}
        />
        <RoleField
          access={draft}
          selectableProfilePermissions={selectableProfilePermissions}
          restaurantMode={restaurantMode}
          disabled={isAccessFixed}
          onChange={onChange}
        />
        <PhotoField {...props} restaurantMode={restaurantMode} isNew={isNew} />
      </div>
      {!isAccessFixed && (
        <PermissionList
          permissions={draft.permissions}
          offered={selectableProfilePermissions.filter((id) => isOfferedTo(draft.role, id, restaurantMode))}
          restaurantMode={restaurantMode}
          onChange={(permissions) => onChange({ permissions })}
        />
      )}
    </div>
  );
}

interface PhotoFieldProps extends Pick<ProfileFormProps, "draft" | "onChange" | "showNotification"> {
  restaurantMode: boolean;
  isNew: boolean;
}

function PhotoField({ draft, onChange, showNotification, restaurantMode, isNew }: PhotoFieldProps) {
  const whose = restaurantMode ? "del integrante" : isNew ? "del perfil" : "de perfil";
  const label = isNew ? `Foto ${whose}` : `Cambiar foto ${whose}`;
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">Foto</span>
      <div className="flex flex-wrap items-center gap-3">
        <ProfileAvatar profile={draft} className="size-11" />
        <ProfilePhotoInput
          label={label}
          className="flex min-h-11 items-center gap-2 rounded-control border border-line bg-surface px-4 font-semibold hover:border-ink"
          onChoose={(photo) => onChange({ photo })}
          showNotification={showNotification}
        >
          <ImagePlus size={18} aria-hidden />
          {label}
        </ProfilePhotoInput>
        {draft.photo && (
          <QuorviSecondaryButton onClick={() => onChange({ photo: "" })} icon={Trash2}>
            Eliminar foto
          </QuorviSecondaryButton>
        )}
      </div>
    </div>
  );
}

/** Returns the form's initial values for an existing profile. */
export function readProfileDraft(profile: TeamProfile): ProfileDraft {
  return {
    name: profile.name,
    role: profile.role,
    permissions: listHeldPermissions(profile),
    photo: getProfilePhoto(profile),
  };
}
