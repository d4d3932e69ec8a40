import type { CredentialMode } from "../../core/rules/credentials";
import type { ProfileRole, TeamProfile } from "../../core/rules/profiles";
import { capitalizeWords, toText } from "../../core/rules/text";

/** How often profiles must take a new PIN or password. */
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

/** What the cloud stores of a new profile, apart from its id. Fields without a value are left out. */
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
  /** Without it the profile keeps what it may do, and an administrator without a list stays one. */
  permissions?: string[];
  /** Of a new PIN or password: only that one counts anew towards the next. */
  pinHash?: string;
  updatedAt: string;
}

/** What changes in the cloud's record of a profile that was edited. */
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

/** In place of a photo. */
export function getProfileInitial(profile: { name?: unknown } | null | undefined): string {
  return (toText(profile?.name).trim()[0] ?? "P").toUpperCase();
}

/** The cloud refuses fields without a value. */
function withoutMissing<Record extends object>(record: Record): Record {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Record;
}
