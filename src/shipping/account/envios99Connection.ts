import { toFields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";

const CONNECTED = ["connected", "active", "ok", "verified"];
const ENDED = ["disconnected", "revoked", "deleted"];

/** Of a store's record: whether carriers can be asked with an account of its own (`shipping99Connection`). */
export function isEnvios99AccountConnected(connection: unknown): boolean {
  const { accountConnected, connected, ...statuses } = toFields(connection);
  const { credentialStatus, connectionStatus, accountStatus, status } = statuses;
  if (ENDED.includes(toLowerText(status).trim())) return false;
  const named = credentialStatus || connectionStatus || accountStatus || status;
  return accountConnected === true || connected === true || CONNECTED.includes(toLowerText(named).trim());
}

/** What a store's record says of its account. Each version of Quorvi read it under another name. */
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
