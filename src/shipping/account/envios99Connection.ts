import { toFields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";

const CONNECTED = ["connected", "active", "ok", "verified"];
const ENDED = ["disconnected", "revoked", "deleted"];

/** Reads from a store's `shipping99Connection` whether the store has connected an account of its own. */
export function isEnvios99AccountConnected(connection: unknown): boolean {
  const { accountConnected, connected, ...statuses } = toFields(connection);
  const { credentialStatus, connectionStatus, accountStatus, status } = statuses;
  if (ENDED.includes(toLowerText(status).trim())) return false;
  const named = credentialStatus || connectionStatus || accountStatus || status;
  return accountConnected === true || connected === true || CONNECTED.includes(toLowerText(named).trim());
}

/**
 * Returns the fields of a store's record about its account. There are several for the same fact, because each version
 * of Quorvi read another one.
 */
export function describeEnvios99Connection(isConnected: boolean, emailMasked: string) {
  const status = isConnected ? "connected" : "disconnected";
  return {
    provider: "99envios",
    providerLabel: "99Envios",
    emailMasked,
    connected: isConnected,
    accountConnected: isConnected,
    credentialsConfigured: isConnected,
    status,
    credentialStatus: status,
    connectionStatus: status,
    accountStatus: status,
  };
}
