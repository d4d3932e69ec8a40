import type { Fields } from "../../core/rules/cloudValues";
import { isCollectedByCarrier } from "../../finance/wallets/cashOnDeliveryLedger";
import { hasRealEnvios99Guide } from "../../sales/parcel/envios99Guide";

/** What somebody has to do who takes money that the carrier is to collect; empty where no guide says so. */
export const explainGuideCollection = (order: Fields): string =>
  hasRealEnvios99Guide(order) && isCollectedByCarrier(order)
    ? "La guía seguirá cobrando el saldo de antes: anúlala en 99Envios y genera otra, o el comprador pagará de más."
    : "";
