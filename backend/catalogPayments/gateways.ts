import { findPaymentProvider, type GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { StorePlace } from "../accessRules";
import type { Draft, RowReader } from "../draft";
import { refuse } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { SecretBox } from "../secretBox";
import type { GatewayAccount, GatewayPayment } from "../services/outsideServices";
import { type KeptConnection, readPaymentAccounts } from "./paymentAccounts";
import { toReturnAddress } from "./returnAddress";

/** What a buyer is about to pay at a gateway of the store. */
interface AskedPayment extends GatewayPayment, StorePlace {
  methodId: string;
}

/** A payment that a gateway is asked to take, until its notices have said what became of it. */
export interface OpenedPayment extends AskedPayment {
  provider: GatewayId;
  storeName: string;
  /** With which its notices are signed. The store may have left the gateway by the time that they come. */
  sealedEventSecret: string;
  /** "open" until the buyer has paid or given up. */
  state: string;
  /** The ids of its notices that have arrived. */
  notices: string[];
}

const PAYMENT_TABLE = "gateway-payments";

/** What of its credentials each gateway signs with. */
const EVENT_SECRETS: Partial<Record<GatewayId, string>> = { wompi: "eventSecret", epayco: "pKey" };

/** Before the gateway is asked for it: its first notice may be here sooner than its answer. */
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

/** What it takes to open the payment at its gateway. */
export function describeGatewayPayment(call: FunctionCall, sessionId: string) {
  const payment = findGatewayPayment(call, sessionId);
  if (!payment) throw refuseLeftGateway();
  return payment;
}

/** A payment with all that its gateway has to know to change it. Undefined where the store has no account there any more. */
export function findGatewayPayment(call: FunctionCall, sessionId: string) {
  const payment = findOpenedPayment(call.draft, sessionId);
  const account = payment && findGatewayAccount(call, payment);
  return account && { gateways: call.requireService("gateways"), payment, account };
}

/** The store's account there, if it still has one. */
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
