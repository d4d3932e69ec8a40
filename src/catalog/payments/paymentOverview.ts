import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { isServiceConnected } from "../../core/settings/connectedServices";
import {
  type CatalogPaymentSettings,
  defaultCatalogPaymentSettings,
  SURCHARGE_ACKNOWLEDGEMENT_VERSION,
} from "./checkoutSettings";
import { type CatalogPaymentConnection, catalogPaymentProviders, type GatewayId } from "./paymentProviders";
import type { CatalogBankAccount } from "./transferMethods/transferMethod";

/** The cloud's description of how a store receives its buyers' money. */
export interface CatalogPaymentOverview {
  settings: CatalogPaymentSettings;
  connections: Partial<Record<GatewayId, CatalogPaymentConnection>>;
  transferMethods: CatalogBankAccount[];
  /** Whether Mercado Pago can already be connected, and whether it can receive money. */
  mercadoPago: { isLinkReady: boolean; isChargeReady: boolean };
  acknowledgementVersion: string;
}

export function readPaymentOverview(answer: unknown): CatalogPaymentOverview {
  const { settings, connections, bankAccounts, providerAvailability, surchargeAcknowledgementVersion } =
    toFields(answer);
  const { oauthEnabled, checkoutEnabled } = toFields(toFields(providerAvailability).mercadopago);
  return {
    settings: { ...defaultCatalogPaymentSettings, ...toFields(settings) },
    // If there are several connections to one gateway, the last one is used.
    connections: Object.fromEntries(
      (asArray(connections) as CatalogPaymentConnection[]).map((connection) => [connection.provider, connection]),
    ),
    transferMethods: asArray(bankAccounts) as CatalogBankAccount[],
    mercadoPago: { isLinkReady: oauthEnabled === true, isChargeReady: checkoutEnabled === true },
    acknowledgementVersion: firstText(surchargeAcknowledgementVersion, SURCHARGE_ACKNOWLEDGEMENT_VERSION),
  };
}

/** The state of a store's connection to a gateway. */
export interface GatewayState {
  connection: CatalogPaymentConnection | undefined;
  isLinkReady: boolean;
  isChargeReady: boolean;
  isLinked: boolean;
  label: "Habilitado" | "Vinculado" | "Inactivo" | "Preparado";
}

export function getGatewayState({ connections, mercadoPago }: CatalogPaymentOverview, id: GatewayId): GatewayState {
  const connection = connections[id];
  const isServed = isServiceConnected("gateways");
  const { isLinkReady, isChargeReady } =
    id === "mercadopago" ? mercadoPago : { isLinkReady: isServed, isChargeReady: isServed };
  const isLinked = connection?.status === "connected";
  const isOffered = isChargeReady && isLinked && connection.enabled;
  const label = isOffered ? "Habilitado" : isLinked ? "Vinculado" : isLinkReady ? "Inactivo" : "Preparado";
  return { connection, isLinkReady, isChargeReady, isLinked, label };
}

/** Whether buyers could pay if they were offered to: by a transfer to an account, or through a gateway. */
export const hasReadyPayment = (
  overview: CatalogPaymentOverview,
  { transferEnabled }: Pick<CatalogPaymentSettings, "transferEnabled">,
): boolean =>
  (transferEnabled && overview.transferMethods.some(({ enabled }) => enabled)) ||
  catalogPaymentProviders.some(({ id }) => getGatewayState(overview, id).label === "Habilitado");
