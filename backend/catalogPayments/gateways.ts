import { findPaymentProvider, type GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { StorePlace } from "../accessRules";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { readPaymentAccounts } from "./paymentAccounts";
import { toReturnAddress } from "./returnAddress";

export const GATEWAY_PATH = "/sample-gateways";

/** What a gateway is asked to take. `sessionId` is how its signed notice names the payment. */
interface GatewayPayment extends StorePlace {
  sessionId: string;
  methodId: string;
  orderNumber: string;
  amount: number;
  currency: string;
  /** ISO. After it the goods are for others. */
  expiresAt: string;
  /** Where the buyer returns to, with `?payment_session=`; empty when their page didn't say. */
  returnUrl: string;
}

/** A payment as the gateway has it: this backend has a page in the place of each gateway's own. */
export interface OpenedPayment extends GatewayPayment {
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

/** The buyer's way to the gateway. Asked again for the same payment, it stays as far as it is. */
export function describeGatewayCheckout(call: FunctionCall, payment: GatewayPayment): CatalogCheckout {
  call.requireService("gateways");
  const { sessionId, methodId, ownerUid, storeId } = payment;
  const place = { ownerUid, storeId };
  const connection = readPaymentAccounts(call.draft, place).connections.find(({ id }) => id === methodId);
  const secretName = connection && EVENT_SECRETS[connection.provider];
  if (!connection?.enabled || !secretName) {
    throw new ServiceError("FAILED_PRECONDITION", "La tienda ya no recibe pagos con esta pasarela. Elige otro medio.");
  }
  if (!findOpenedPayment(call.draft, sessionId)) {
    const credentials = call.secrets.openRecord<string>(connection.sealedCredentials);
    keepOpenedPayment(call.draft, {
      ...payment,
      provider: connection.provider,
      storeName: readText(call.accountDocuments(ownerUid).get("stores", storeId) ?? {}, "name"),
      returnUrl: toReturnAddress(call, place, payment.returnUrl, sessionId),
      sealedEventSecret: call.secrets.seal(credentials[secretName] ?? ""),
      state: "open",
      notices: [],
    });
  }
  return { type: "redirect", redirectUrl: call.toAddress(`${GATEWAY_PATH}/${encodeURIComponent(sessionId)}`) };
}

export function findOpenedPayment(reader: RowReader, sessionId: string): OpenedPayment | undefined {
  return reader.get<OpenedPayment>(PAYMENT_TABLE, sessionId);
}

export function keepOpenedPayment(draft: Draft, payment: OpenedPayment): void {
  draft.set(PAYMENT_TABLE, payment.sessionId, payment);
}

export const getGatewayLabel = ({ provider }: OpenedPayment) => findPaymentProvider(provider)?.label ?? provider;
