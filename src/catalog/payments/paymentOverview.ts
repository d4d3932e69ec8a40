import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { isServiceConnected } from "../../core/settings/connectedServices";
import {
  type CatalogPaymentSettings,
  defaultCatalogPaymentSettings,
  SURCHARGE_ACKNOWLEDGEMENT_VERSION,
} from "./checkoutSettings";
import type { CatalogPaymentConnection, GatewayId } from "./paymentProviders";
import type { CatalogBankAccount } from "./transferMethods/transferMethod";

/** How a store takes its buyers' money, as the cloud tells it. */
export interface CatalogPaymentOverview {
  settings: CatalogPaymentSettings;
  connections: Partial<Record<GatewayId, CatalogPaymentConnection>>;
  transferMethods: CatalogBankAccount[];
  /** Whether Mercado Pago can be linked by now, and whether it can take money. */
  mercadoPago: { isLinkReady: boolean; isChargeReady: boolean };
  acknowledgementVersion: string;
}

export function readPaymentOverview(answer: unknown): CatalogPaymentOverview {
  const { settings, connections, bankAccounts, providerAvailability, surchargeAcknowledgementVersion } =
    toFields(answer);
  const { oauthEnabled, checkoutEnabled } = toFields(toFields(providerAvailability).mercadopago);
  return {
    settings: { ...defaultCatalogPaymentSettings, ...toFields(settings) },
    // Of several at one gateway the last one counts.
    connections: Object.fromEntries(
      (asArray(connections) as CatalogPaymentConnection[]).map((connection) => [connection.provider, connection]),
    ),
    transferMethods: asArray(bankAccounts) as CatalogBankAccount[],
    mercadoPago: { isLinkReady: oauthEnabled === true, isChargeReady: checkoutEnabled === true },
    acknowledgementVersion: firstText(surchargeAcknowledgementVersion, SURCHARGE_ACKNOWLEDGEMENT_VERSION),
  };
}

/** How far a store is with a gateway. */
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
