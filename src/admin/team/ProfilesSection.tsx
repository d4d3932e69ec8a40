import { useState } from "react";
import { hasProfilePermission } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import type { DeletionActions } from "../deletion/deletionActions";
import { CredentialRotation, type CredentialRotationProps } from "../deviceAccess/CredentialRotation";
import { DeviceAccessPanel } from "../deviceAccess/DeviceAccessPanel";
import type { DeviceAccessClient } from "../deviceAccess/deviceAccessActions";
import { NewProfileForm } from "./NewProfileForm";
import { ProfileEditor } from "./ProfileEditor";
import { ProfileList, type ProfileListProps } from "./ProfileList";
import { isIndispensable, mayEdit } from "./profilePermissions";
import { createTeamActions, type TeamServices } from "./teamActions";

interface ProfilesSectionProps
  extends AdminWindowProps,
    Omit<TeamServices, "onEditProfile">,
    Pick<CredentialRotationProps, "onStoreSaved">,
    Pick<ProfileListProps, "cashBalances" | "lastCounts" | "guests"> {
  client: DeviceAccessClient;
  /**
   * True only on devices of the account's owner. Others neither receive the profiles with their PINs nor may write
   * them.
   */
  canWriteProfiles: boolean;
  onDeleteProfileWithRecords: DeletionActions["deleteProfileWithRecords"];
}

/** Manages who works in the store, what they may do, and on which devices. */
export function ProfilesSection({ settings, onClose, client, ...props }: ProfilesSectionProps) {
  const { profiles, editor, showNotification, setConfirmDialog, onStoreSaved } = props;
  const [editedId, setEditedId] = useState("");
  const editedProfile = profiles.find(({ id }) => id === editedId);
  const store = { ...props.store, ...settings };
  const restaurantMode = isRestaurantModeEnabled(store);
  const canManage = hasProfilePermission(editor, "profiles_manage");
  const canWrite = canManage && props.canWriteProfiles;
  const team: TeamServices = { ...props, store, onEditProfile: ({ id }) => setEditedId(id) };

  const getActions = (profile: TeamProfile) =>
    canWrite && {
      ...(mayEdit(editor, profile, profiles) && { onEdit: () => setEditedId(profile.id) }),
      ...(!isIndispensable(profile, profiles) && {
        onDelete: () => createTeamActions(team).deleteTeamProfile(profile),
        onDeleteWithRecords: () => props.onDeleteProfileWithRecords(profile, restaurantMode),
      }),
    };

  return (
    <AdminWindow id="profiles" title={restaurantMode ? "Equipo y accesos" : "Gestión de perfiles"} onClose={onClose}>
      {restaurantMode && (
        <p className="text-muted">
          Accesos para Mesero, Caja, Cocina, Caja + cocina y Administrador, cada uno con su propia clave.
        </p>
      )}
      {canManage && (
        <DeviceAccessPanel
          store={store}
          profileCount={profiles.length}
          adminProfileId={editor.id}
          client={client}
          showNotification={showNotification}
          setConfirmDialog={setConfirmDialog}
        >
          <CredentialRotation store={store} onStoreSaved={onStoreSaved} showNotification={showNotification} />
        </DeviceAccessPanel>
      )}
      {canWrite && (
        <SettingsBlock title={restaurantMode ? "Nuevo integrante del equipo" : "Nuevo perfil"}>
          <NewProfileForm {...team} />
        </SettingsBlock>
      )}
      <SettingsBlock
        title={restaurantMode ? "Equipo" : "Perfiles"}
        text={canManage && !canWrite ? "Se crean y cambian en los dispositivos de la cuenta dueña de la tienda." : ""}
      >
        <ProfileList
          store={store}
          profiles={profiles}
          cashBalances={props.cashBalances}
          lastCounts={props.lastCounts}
          guests={props.guests}
          getActions={getActions}
        />
      </SettingsBlock>
      {editedProfile && (
        <ProfileEditor {...team} key={editedProfile.id} profile={editedProfile} onClose={() => setEditedId("")} />
      )}
    </AdminWindow>
  );
}
