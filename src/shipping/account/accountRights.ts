import { hasProfilePermission, mayAsStaff } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";

/** Returns true for people who may see the store's money at 99Envios. */
export const canOpenShippingWallet = (profile: TeamProfile | null): boolean =>
  profile?.role === "master" || hasProfilePermission(profile, "envios99_wallet");

/**
 * Returns true for people who may connect an account. That decides who receives the money that carriers collect. The
 * cloud applies the same rule.
 */
export const canConnectShippingAccount = (profile: TeamProfile | null): boolean =>
  mayAsStaff(profile, "settings_manage", "envios99_configure");
