import { hasProfilePermission, mayAsStaff } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";

/** The store's money at 99Envios. */
export const canOpenShippingWallet = (profile: TeamProfile | null): boolean =>
  profile?.role === "master" || hasProfilePermission(profile, "envios99_wallet");

/** Whoever connects an account decides who gets the money that carriers collect: the cloud asks the same. */
export const canConnectShippingAccount = (profile: TeamProfile | null): boolean =>
  mayAsStaff(profile, "settings_manage", "envios99_configure");
