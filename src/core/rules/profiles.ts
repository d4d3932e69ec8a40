import type { Language } from "../preferences/language";
import { developerEmails } from "../settings/deploymentSettings";
import type { CredentialMode } from "./credentials";
import { getRestaurantRoleLabel, type RestaurantStore } from "./restaurantMode";
import { asArray, toLowerText, toText } from "./text";

export type ProfileRole = "master" | "sales" | "seller";

/** One of the people, or stations, that use a store's devices. Every sale is recorded under one. */
export interface TeamProfile {
  id: string;
  storeId: string;
  name: string;
  role: ProfileRole;
  /** The account owner's own. */
  isOwner?: boolean;
  /** Missing in administrators from before there were lists: they may do everything. */
  permissions?: string[];
  /** A salted hash; never on an invited device. */
  pinHash?: string;
  /** As older versions stored it: a hash, or the plain PIN. Accepted once, then replaced by `pinHash`. */
  pin?: string;
  securityMode?: CredentialMode;
  photo?: string;
  photoAsset?: object;
  /** The home store of a profile that may work in other stores too. */
  homeStoreId?: string;
  /** True on an invited device to which the store admitted this profile. */
  profileInviteApproved?: boolean;
  pinResetByGoogleLogin?: boolean;
  createdAt?: string;
  updatedAt?: string;
  credentialUpdatedAt?: string;
}

type Named = { name?: unknown } | null | undefined;

export function getProfileDisplayName(profileOrName: Named | string): string {
  const name = typeof profileOrName === "string" ? profileOrName : profileOrName?.name;
  return toText(name).trim() || "Perfil";
}

export function getProfileRoleLabel(
  profileOrRole: { role?: unknown } | string | null | undefined,
  store?: RestaurantStore | null,
): string {
  return getRestaurantRoleLabel(typeof profileOrRole === "string" ? profileOrRole : profileOrRole?.role, store);
}

/** The role's name where people choose their profile, in either language. */
export function getTeamProfileRoleLabel(role: unknown, isRestaurant: boolean, language: Language): string {
  const isCashier = role === "sales" || role === "cashier_admin";
  if (language === "en") {
    if (role === "master") return "Administrator";
    if (role === "seller") return isRestaurant ? "Server" : "Salesperson";
    return isCashier ? "Cashier" : isRestaurant ? "Team" : "Profile";
  }
  if (!isRestaurant) return getRestaurantRoleLabel(role);
  if (role === "master") return "Administrador";
  if (role === "seller") return "Mesero";
  return isCashier ? "Caja" : "Equipo";
}

export function getProfilePhoto(profile: { photo?: unknown } | null | undefined): string {
  return toText(profile?.photo).trim();
}

type ProfileIdentity = Pick<TeamProfile, "id" | "storeId"> &
  Partial<Pick<TeamProfile, "role" | "isOwner" | "homeStoreId">>;

interface ProfileExit {
  currentProfile: ProfileIdentity | null | undefined;
  profiles: unknown;
  storeId?: string;
}

/**
 * Whether there is another profile to change to. The owner stays: nobody else could let them in again. Somebody who works in
 * another store shares the device with the colleagues of their own.
 */
export function canExitCurrentProfile({ currentProfile, profiles, storeId }: ProfileExit): boolean {
  const id = toText(currentProfile?.id).trim();
  const store = toText(storeId || currentProfile?.homeStoreId || currentProfile?.storeId).trim();
  if (!id || !store || currentProfile?.isOwner === true || toText(currentProfile?.role).trim() === "master")
    return false;
  return (asArray(profiles) as ProfileIdentity[]).some((other) => {
    const otherId = toText(other.id).trim();
    return otherId !== "" && otherId !== id && toText(other.storeId).trim() === store;
  });
}

/** Whose accounts may open the makers' back office. */
export function isDeveloperEmail(email: unknown): boolean {
  return developerEmails.includes(toLowerText(email).trim());
}
