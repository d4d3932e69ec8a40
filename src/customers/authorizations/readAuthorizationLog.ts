import { readTexts } from "../../core/rules/cloudValues";
import type { AuthorizationLog } from "./authorizationLog";

const TEXTS = [
  ...(["type", "status", "description", "profileId", "profileName", "cashierName", "customerName"] as const),
  ...(["securityMode", "approvedBy", "rejectedBy"] as const),
];

/** Reads what somebody asked for or did. Everybody in the store may write such records. */
export const readAuthorizationLog = (log: AuthorizationLog): AuthorizationLog => readTexts(log, TEXTS);
