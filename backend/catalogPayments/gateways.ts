import { findPaymentProvider, type GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { Draft, RowReader } from "../draft";
import { refuse } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { SecretBox } from "../secretBox";
import type { GatewayAccount, GatewayPayment } from "../services/gateways";
import type { StorePlace } from "../storePlace";
import { type KeptConnection, readPaymentAccounts } from "./paymentAccounts";
import { toReturnAddress } from "./returnAddress";

/** A payment that a buyer is about to make at one of the store's gateways. */
interface AskedPayment extends GatewayPayment, StorePlace {
  methodId: string;
}

/** A payment that a gateway was asked to take, with what its notices have said so far. */
export interface OpenedPayment extends AskedPayment {
  provider: GatewayId;
  storeName: string;
  /**
   * The encrypted secret with which the payment's notices are signed. It is kept here because the store may have left
   * the gateway by the time they come.
   */
  sealedEventSecret: string;
  /** "open" until the buyer has paid or given up. */
  state: string;
  /** The ids of the notices that have arrived. */
  notices: string[];
}

const PAYMENT_TABLE = "gateway-payments";

/** The name of the credential with which each gateway signs its notices. */
const EVENT_SECRETS: Partial<Record<GatewayId, string>> = { wompi: "eventSecret", epayco: "pKey" };

/**
 * Saves a payment before its gateway is asked for it, since the first notice may come sooner than the gateway's answer.
 */
export function beginGatewayPayment(call: FunctionCall, payment: AskedPayment): void {
  call.requireService("gateways");
  const { sessionId, methodId, ownerUid, storeId } = payment;
  const place = { ownerUid, storeId };
  const connection = readPaymentAccounts(call.draft, place).connections.find(({ id }) => id === methodId);
  const secretName = connection && EVENT_SECRETS[connection.provider];
  if (!connection?.enabled || !secretName) throw refuseLeftGateway();
  const { keys } = openGatewayAccount(call.secrets, connection);
  keepOpenedPayment(call.draft, {
    ...payment,
    provider: connection.provider,
    storeName: readText(call.accountDocuments(ownerUid).get("stores", storeId) ?? {}, "name"),
    returnUrl: toReturnAddress(call, place, payment.returnUrl, sessionId),
    sealedEventSecret: call.secrets.seal(keys[secretName] ?? ""),
    state: "open",
    notices: [],
  });
}

/** Returns what is needed to open the payment at its gateway. */
export function describeGatewayPayment(call: FunctionCall, sessionId: string) {
  const payment = findGatewayPayment(call, sessionId);
  if (!payment) throw refuseLeftGateway();
  return payment;
}

/**
 * Returns a payment with everything that its gateway needs to change it. Undefined when the store has no account there
 * any more.
 */
export function findGatewayPayment(call: FunctionCall, sessionId: string) {
  const payment = findOpenedPayment(call.draft, sessionId);
  const account = payment && findGatewayAccount(call, payment);
  return account && { gateways: call.requireService("gateways"), payment, account };
}

/** Returns the store's account at the payment's gateway, if it still has one. */
export function findGatewayAccount(call: FunctionCall, payment: OpenedPayment): GatewayAccount | undefined {
  const { connections } = readPaymentAccounts(call.draft, payment);
  const connection = connections.find(({ provider }) => provider === payment.provider);
  return connection && openGatewayAccount(call.secrets, connection);
}

export function openGatewayAccount(secrets: SecretBox, connection: KeptConnection): GatewayAccount {
  const { provider, environment, sealedCredentials } = connection;
  return { provider, environment, keys: secrets.openRecord<string>(sealedCredentials) };
}

const refuseLeftGateway = () => refuse("La tienda ya no recibe pagos con esta pasarela. Elige otro medio.");

export function findOpenedPayment(reader: RowReader, sessionId: string): OpenedPayment | undefined {
  return reader.get<OpenedPayment>(PAYMENT_TABLE, sessionId);
}

export function keepOpenedPayment(draft: Draft, payment: OpenedPayment): void {
  draft.set(PAYMENT_TABLE, payment.sessionId, payment);
}

export const getGatewayLabel = ({ provider }: Pick<OpenedPayment, "provider">) =>
  findPaymentProvider(provider)?.label ?? provider;
