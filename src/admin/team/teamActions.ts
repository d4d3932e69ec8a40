import { deleteField } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { accountDataClient } from "../../core/backend/backendClients";
import { deleteNow, setNow, transactNow } from "../../core/backend/writeNow";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { describeCredentialRule, isValidCredential, normalizeCredentialMode } from "../../core/rules/credentials";
import { hasSameContent } from "../../core/rules/fingerprint";
import { isAdministratorProfile, listHeldPermissions } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isStoreMember, MEMBERSHIP } from "../../core/rules/storeMembership";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { findProfileDevices } from "../deviceAccess/profileDevices";
import { describeLostDrawers, findOpenDrawers } from "./openDrawers";
import { tellPinReach } from "./pinReach";
import { hasCredential, hasCredentialOfMode, hashCredential } from "./profileCredential";
import { isIndispensable, type RoleAccess, resolveSavedAccess, type SavedAccess } from "./profilePermissions";
import { uploadProfilePhoto } from "./profilePhoto";
import { buildNewTeamProfile, buildTeamProfileUpdate } from "./teamProfile";

/** The values of a profile's form. */
export interface ProfileDraft extends RoleAccess {
  name: string;
  photo: string;
}

export type ProfileNews = Pick<TeamProfile, "id" | "storeId"> & Partial<TeamProfile>;

export interface TeamServices {
  /** The store, including settings that aren't saved yet. */
  store: StoreRecord;
  /** All stores of the account. */
  accountStores: readonly StoreRecord[];
  /** The profiles of this store. */
  profiles: TeamProfile[];
  /** The profile of the person who is working here. */
  editor: TeamProfile;
  /** Saves that cashiers work here. Missing for people who may not change the store's settings. */
  saveCashierMode?: () => Promise<void>;
  /** Opens the form of a profile that has to be completed first. */
  onEditProfile: (profile: TeamProfile) => void;
  /** Receives the changed fields of a profile, to update this device and others. */
  onProfileSaved: (profile: ProfileNews) => void;
  onProfileRemoved: (profileId: string) => void;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/**
 * Creates the actions for the team. Profiles are written directly to the cloud, because a new PIN that only one device
 * knows would lock people out on the others. Each action tells the person how it went, and resolves to false when
 * nothing was saved.
 */
export function createTeamActions(services: TeamServices) {
  const { store, profiles, editor, showNotification, setConfirmDialog } = services;
  const restaurantMode = isRestaurantModeEnabled(store);
  const securityMode = normalizeCredentialMode(store.profileSecurityMode);

  const refuse = (message: string) => {
    showNotification(message, "error");
    return false;
  };
  const refuseCredential = () => refuse(describeCredentialRule(securityMode));

  /**
   * Creates a profile. The form keeps the id until this succeeds, so that another attempt after a lost answer writes
   * the same profile.
   */
  const createTeamProfile = async (id: string, draft: ProfileDraft, credential: string): Promise<boolean> => {
    if (!draft.name.trim()) return false;
    const ownProfile = profiles.find((profile) => profile.id === editor.id);
    if (ownProfile?.role === "master" && !hasCredential(ownProfile)) {
      services.onEditProfile(ownProfile);
      return refuse("Primero asigna un PIN a tu perfil administrador para crear otros perfiles.");
    }
    // Once the store requires a profile, its owner can also sign in only with one. So the first one has to be an
    // administrator.
    if (![...profiles, draft].some(isAdministratorProfile)) {
      return refuse(
        "Primero crea un perfil administrador, con todos sus permisos: sin él nadie podría administrar este negocio.",
      );
    }
    const { saveCashierMode } = services;
    const isFirstCashier = !restaurantMode && !store.cashierMode && draft.role === "sales";
    if (isFirstCashier && !saveCashierMode) {
      return refuse("Activa primero el modo cajeros para crear perfiles de caja.");
    }
    if (!isValidCredential(credential, securityMode)) return refuseCredential();
    if (isFirstCashier && !(await wantsCashierMode())) return false;
    try {
      const { permissions, isMember } = resolveSavedAccess(draft, editor, { restaurantMode, isNew: true });
      const record = buildNewTeamProfile({
        storeId: store.id,
        name: draft.name.trim(),
        role: draft.role,
        pinHash: await hashCredential(credential),
        securityMode,
        permissions,
        ...(await uploadProfilePhoto(draft.photo, { id, storeId: store.id })),
        createdAt: new Date().toISOString(),
      });
      await setNow(accountDoc("profiles", id), record);
      // This is called before the next step, because the profile is in the cloud even if that step fails.
      services.onProfileSaved({ ...record, id });
      if (isMember) await setMembership({ id, storeId: store.id }, isMember);
      if (isFirstCashier) await saveCashierMode?.();
      showNotification(restaurantMode ? "Acceso del equipo creado" : "Perfil creado exitosamente");
      return true;
    } catch {
      return refuse("No se pudo crear el perfil");
    }
  };

  const wantsCashierMode = () =>
    new Promise<boolean>((resolve) =>
      setConfirmDialog({
        title: "¿Activar el modo cajeros?",
        msg: "Desde entonces cada uno entra con su perfil, y quien cobra abre caja antes de vender: también tú.",
        confirmText: "Activar",
        danger: false,
        action: () => resolve(true),
        cancelAction: () => resolve(false),
      }),
    );

  /**
   * Updates a profile. When no PIN or password was typed, the old one stays, unless the store now requires another
   * kind.
   */
  const updateTeamProfile = async (profile: TeamProfile, draft: ProfileDraft, credential: string): Promise<boolean> => {
    if (!draft.name.trim()) return refuse("El perfil necesita nombre");
    const keepsCredential = !credential && hasCredentialOfMode(profile, securityMode);
    if (!keepsCredential && !isValidCredential(credential, securityMode)) return refuseCredential();
    const access = findChangedAccess(profile, draft);
    if (access && !(await mayLoseDrawers(profile, draft.role, access))) return false;
    try {
      const edited = { ...profile, name: draft.name.trim(), role: draft.role };
      const written = buildTeamProfileUpdate(
        { ...edited, ...(await uploadProfilePhoto(draft.photo, profile)) },
        {
          securityMode,
          ...(access && { permissions: listSavedPermissions(profile, access) }),
          ...(credential && { pinHash: await hashCredential(credential) }),
          updatedAt: new Date().toISOString(),
        },
      );
      const withoutPlainPin = credential ? { pin: deleteField() } : {};
      const place = accountDoc("profiles", profile.id);
      const change = await transactNow(place, async (transaction) => {
        const stored = written.permissions && ((await transaction.get(place)).data() as TeamProfile | undefined);
        const permissions = stored && joinPermissions(written.permissions ?? [], profile, stored);
        const changed = { ...leaveOutUntouched(written, profile), ...(permissions && { permissions }) };
        transaction.update(place, { ...changed, ...withoutPlainPin });
        return changed;
      });
      const { id, storeId } = profile;
      services.onProfileSaved({ id, storeId, ...change, ...(credential && { pin: undefined }) });
      if (access && (access.isMember || isStoreMember(profile))) {
        // Another administrator may have taken it away meanwhile.
        const isStillMember = !isStoreMember(profile) || isStoreMember({ ...profile, ...change });
        await setMembership(profile, access.isMember && isStillMember);
      }
      const isReachTold = credential && tellPinReach(profile, services.accountStores, showNotification);
      if (!isReachTold) showNotification("Perfil actualizado");
      return true;
    } catch {
      return refuse("No se pudo actualizar el perfil");
    }
  };

  /**
   * Returns the new role and permissions, or undefined when nobody changed them. So a new name doesn't save a list for
   * an administrator who never had one, and doesn't undo what another device has just changed.
   */
  const findChangedAccess = (profile: TeamProfile, draft: ProfileDraft) => {
    if (isIndispensable(profile, profiles)) return undefined;
    const access = resolveSavedAccess(draft, editor, { restaurantMode });
    const given = access.isMember ? [...access.permissions, MEMBERSHIP] : access.permissions;
    const held = listHeldPermissions(profile);
    const isSame =
      draft.role === profile.role && given.length === held.length && held.every((id) => given.includes(id));
    return isSame ? undefined : access;
  };

  /**
   * Asks before somebody can't close what they have open: who only sells has no drawer, and who stays in one store doesn't
   * get to those of the others. Resolves to false if nothing is to be changed then.
   */
  const mayLoseDrawers = async (profile: TeamProfile, role: ProfileDraft["role"], { isMember }: SavedAccess) => {
    const losesAll = role === "seller" && profile.role !== "seller";
    if (!losesAll && (isMember || !isStoreMember(profile))) return true;
    const drawers = await findOpenDrawers(profile.id);
    const lost = drawers.filter(({ storeId }) => losesAll || storeId !== profile.storeId);
    if (lost.length === 0) return true;
    return new Promise<boolean>((resolve) =>
      setConfirmDialog({
        title: "Caja abierta",
        msg: describeLostDrawers(profile.name, lost, services.accountStores),
        action: () => resolve(true),
        cancelAction: () => resolve(false),
      }),
    );
  };

  /**
   * Whoever works in all stores and goes on doing so never goes without that right: their devices hear of this write before
   * the next, and would leave the store that they sell in.
   */
  const listSavedPermissions = (profile: TeamProfile, { permissions, isMember }: SavedAccess) =>
    isMember && isStoreMember(profile) ? [...permissions, MEMBERSHIP] : permissions;

  /**
   * Gives or withdraws the permission to work in all stores. Only the cloud can do that, and it returns the resulting
   * permissions.
   */
  const setMembership = async ({ id, storeId }: Pick<TeamProfile, "id" | "storeId">, enabled: boolean) => {
    const { permissions } = await awaitCloudWrite(() =>
      accountDataClient.accountStoreSetMembership<{ permissions?: string[] }>({ profileId: id, enabled }),
    );
    if (permissions) services.onProfileSaved({ id, storeId, permissions });
  };

  const deleteTeamProfile = async ({ id, name }: TeamProfile) => {
    const { accountStores } = services;
    const [drawers, devices] = await Promise.all([findOpenDrawers(id), findProfileDevices(id, accountStores)]);
    const lost = describeLostDrawers(name, drawers, accountStores);
    const question = `¿Seguro que deseas eliminar a ${name}? Solo se borra el perfil; el historial se conserva. ${lost}`;
    setConfirmDialog({
      title: "Eliminar Perfil",
      msg: devices.addTo(question.trim()),
      action: async () => {
        try {
          await devices.save();
          await deleteNow(accountDoc("profiles", id));
          services.onProfileRemoved(id);
          showNotification("Perfil eliminado");
        } catch {
          refuse("No se pudo eliminar el perfil");
        }
      },
    });
  };

  return { createTeamProfile, updateTeamProfile, deleteTeamProfile };
}

/**
 * Keeps what was changed here. The rest may have been changed by another administrator, of whom this device hasn't heard
 * yet: a new name must not give back rights that were just taken away.
 */
function leaveOutUntouched(change: Partial<TeamProfile>, profile: TeamProfile): Partial<TeamProfile> {
  const isTouched = ([field, value]: [string, unknown]) =>
    !hasSameContent(value || null, profile[field as keyof TeamProfile] || null);
  return Object.fromEntries(Object.entries(change).filter(isTouched));
}

/** Gives and takes what was chosen here, and keeps what another administrator has given or taken meanwhile. */
function joinPermissions(chosen: string[], known: TeamProfile, stored: TeamProfile): string[] {
  const [held, heldNow] = [listHeldPermissions(known), listHeldPermissions(stored)];
  const isTaken = (id: string) => held.includes(id) && !chosen.includes(id);
  const given = chosen.filter((id) => !held.includes(id));
  return [...new Set([...heldNow.filter((id) => !isTaken(id)), ...given])];
}
