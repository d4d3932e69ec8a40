import { checkCredential } from "../../admin/team/profileCredential";
import type { TeamProfile } from "../../core/rules/profiles";
import type { LocalBootState } from "../../local-first/bootStateRules";

/**
 * Profiles from older versions can still carry their PIN as it is typed. What stays on the device opens them without a
 * network, and shows it to nobody. The state is whole or not kept at all: a profile without its PIN would open for anybody.
 */
export async function hashPlainPins(state: LocalBootState): Promise<LocalBootState> {
  const { profiles, activeProfile } = state;
  return {
    ...state,
    profiles: await Promise.all(profiles.map(hashPlainPin)),
    activeProfile: activeProfile && (await hashPlainPin(activeProfile)),
  };
}

async function hashPlainPin({ pin, ...profile }: TeamProfile): Promise<TeamProfile> {
  return pin && !profile.pinHash ? { ...profile, pinHash: await hashOnce(profile.id, pin) } : profile;
}

/** Slow on purpose, so each is made once in a run. */
const hashes = new Map<string, Promise<string>>();

function hashOnce(profileId: string, pin: string): Promise<string> {
  const key = `${profileId}:${pin}`;
  const hash = hashes.get(key) ?? makeHash(pin);
  hashes.set(key, hash);
  return hash;
}

/**
 * The hash of a stored PIN, which some records already hold in its place. A plain PIN is recognised by opening its own
 * profile.
 */
async function makeHash(pin: string): Promise<string> {
  const { nextPinHash = pin } = await checkCredential({ pin }, pin);
  return nextPinHash;
}
