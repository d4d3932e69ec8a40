import type { CredentialMode } from "../../core/rules/credentials";
import type { ProfileRole, TeamProfile } from "../../core/rules/profiles";
import { capitalizeWords, toText } from "../../core/rules/text";

/** How often profiles have to choose a new PIN or password. */
export const credentialRotationPolicyOptions = [
  { value: "never", label: "Nunca" },
  { value: "monthly", label: "Mensual" },
  { value: "quarterly", label: "Trimestral" },
  { value: "semiannual", label: "Semestral" },
  { value: "annual", label: "Anual" },
] as const;

export type CredentialRotationPolicy = (typeof credentialRotationPolicyOptions)[number]["value"];

export function normalizeCredentialRotationPolicy(value: unknown): CredentialRotationPolicy {
  return credentialRotationPolicyOptions.find((option) => option.value === value)?.value ?? "never";
}

interface NewTeamProfile {
  storeId: string;
  name: string;
  role: ProfileRole;
  pinHash?: string;
  securityMode: CredentialMode;
  permissions?: string[];
  photo?: string;
  photoAsset?: object;
  createdAt: string;
}

/** Returns the record of a new profile without its id. Fields without a value are left out. */
export function buildNewTeamProfile({
  name,
  permissions = [],
  photo = "",
  createdAt,
  ...given
}: NewTeamProfile): Omit<TeamProfile, "id"> {
  return withoutMissing({
    ...given,
    name: capitalizeWords(name),
    permissions,
    photo,
    createdAt,
    credentialUpdatedAt: createdAt,
  });
}

interface TeamProfileChange {
  securityMode: CredentialMode;
  /** The new permissions. When missing, the profile keeps its own, and an administrator without a list stays one. */
  permissions?: string[];
  /** The hash of a new PIN or password. Only a new one restarts the time until the next change is required. */
  pinHash?: string;
  updatedAt: string;
}

/** Returns the changed fields of an edited profile's record. */
export function buildTeamProfileUpdate(
  { name, role, photo = "", photoAsset }: TeamProfile,
  change: TeamProfileChange,
): Partial<TeamProfile> {
  return withoutMissing({
    name: capitalizeWords(name),
    role,
    photo,
    photoAsset,
    ...change,
    credentialUpdatedAt: change.pinHash && change.updatedAt,
  });
}

/** Returns the letter that is shown in place of a photo. */
export function getProfileInitial(profile: { name?: unknown } | null | undefined): string {
  return (toText(profile?.name).trim()[0] ?? "P").toUpperCase();
}

/** Removes fields without a value, because the cloud refuses them. */
function withoutMissing<Record extends object>(record: Record): Record {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Record;
}
