import { useEffect, useEffectEvent } from "react";
import { mercadoLibreClient } from "../../core/backend/backendClients";
import { closeOutsidePage } from "../../core/native/inAppBrowser";
import { subscribeNativeAppUrls } from "../../core/native/nativeApp";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { parseAddress } from "../../core/settings/storeAddresses";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import {
  type IntegrationReturn,
  parseMercadoLibreOAuthReturn,
  parseMercadoPagoOAuthReturn,
  UNCONFIRMED,
} from "../../integrations/signInReturn";
import { useGate } from "../gates/useGate";
import { navigateFromNotification } from "../notifications/navigateFromNotification";
import type { AccessFlags } from "../settings/accessFlags";
import { adminSettingsRequest, requestScreen } from "../settings/screenRequests";
import { useOpenStore } from "../state/openStore";
import { showNotification } from "./notices";

/**
 * Whoever was at another site, to allow Quorvi something for their store, finds the page that it is about, and reads how it
 * went:
 *
 *   a browser comes back with the page itself ──┐
 *   the Android shell hears of an address ──────┴─> kept on the device ──> an open store, whose settings they may change
 *                                                                                        └─> the page, and once the notice
 */
interface ReturnSite {
  parse: (address: unknown) => IntegrationReturn | null;
  pendingKey: string;
  /** Has the last one that somebody has read of. */
  handledKey: string;
  canOpen: (flags: AccessFlags) => boolean;
  open: () => void;
  /** Tells the cloud that whoever asked for a permission has come back with it. Rejects if it doesn't count. */
  confirm?: (attemptId: string) => Promise<unknown>;
  describe: (status: IntegrationReturn["status"], restaurantMode: boolean) => string;
}

const sites: readonly ReturnSite[] = [
  {
    parse: parseMercadoPagoOAuthReturn,
    pendingKey: "quorvi-catalog-payment-oauth-pending-v1",
    handledKey: "quorvi-catalog-payment-oauth-handled-v1",
    canOpen: ({ canEditStoreSettings }) => canEditStoreSettings,
    open: () => {
      requestScreen(adminSettingsRequest, "pagos");
      navigateFromNotification({ url: "/?open=admin&section=pagos" });
    },
    describe: (status, restaurantMode) => {
      if (status === "error") {
        return "Mercado Pago no completo la vinculacion. Puedes intentarlo otra vez desde Metodos de pago.";
      }
      const place = restaurantMode ? "este restaurante" : "esta tienda";
      return `Mercado Pago quedo vinculado a ${place}. La pasarela permanece inactiva hasta que la habilites.`;
    },
  },
  {
    parse: parseMercadoLibreOAuthReturn,
    pendingKey: "quorvi-marketplace-oauth-pending-v1",
    handledKey: "quorvi-marketplace-oauth-handled-v1",
    canOpen: ({ canOpenAdministration, canViewSalesChannels }) => canOpenAdministration && canViewSalesChannels,
    open: () => void navigateFromNotification({ url: "/?open=admin&section=marketplaces" }),
    confirm: (attemptId) =>
      runWithBusyIndicator("Conectando Mercado Libre...", () => mercadoLibreClient.finishConnection({ attemptId })),
    describe: (status) =>
      status === "success"
        ? "Mercado Libre quedo conectado. Quorvi esta verificando la cuenta."
        : "Mercado Libre no completo la conexion. Revisa el estado del canal.",
  },
];

export function useSignInReturns(): void {
  const { flags } = useOpenStore();
  const access = useGate() === "open" ? flags : null;
  const takeAddress = useEffectEvent((url: string) => {
    const site = sites.find(({ parse }) => parse(url));
    const arrived = site?.parse(url);
    if (site && arrived) {
      void closeOutsidePage();
      // The address that started the shell can come a second time.
      if (readStored(site.handledKey) === arrived.completionKey) return;
      keepReturn(site, arrived);
      deliverReturns(access);
    } else followLink(url);
  });
  useEffect(takePageAddress, []);
  useEffect(() => deliverReturns(access), [access]);
  useEffect(() => {
    const subscription = subscribeNativeAppUrls(({ url }) => takeAddress(url));
    return () => void subscription.then((stop) => stop());
  }, []);
}

/** A browser's page is the return itself. Loaded anew, it only leads to its section. */
function takePageAddress(): void {
  for (const site of sites) {
    const arrived = site.parse(window.location.href);
    if (!arrived) continue;
    keepReturn(site, arrived);
    history.replaceState(history.state, "", arrived.internalUrl);
  }
}

/** Waits on the device for somebody who may read of it. */
function keepReturn({ pendingKey }: ReturnSite, arrived: IntegrationReturn): void {
  const { status, attemptId, reason, completionKey } = arrived;
  writeStored(pendingKey, JSON.stringify({ status, attemptId, reason, completionKey, savedAt: Date.now() }));
}

function deliverReturns(access: AccessFlags | null): void {
  if (!access) return;
  for (const site of sites) if (site.canOpen(access)) void deliverReturn(site, access.restaurantMode);
}

/** Reports the result once, however often the same address opens. */
async function deliverReturn(site: ReturnSite, restaurantMode: boolean): Promise<void> {
  const { pendingKey, handledKey, open, confirm, describe } = site;
  const { status, attemptId, reason, completionKey } = toFields(readStoredJson(pendingKey));
  removeStored(pendingKey);
  if (!completionKey) return;
  if (readStored(handledKey) === completionKey) return open();
  writeStored(handledKey, toText(completionKey));
  let isGranted = status === "success";
  if (confirm && reason === UNCONFIRMED) {
    isGranted = await confirm(toText(attemptId)).then(
      () => true,
      () => false,
    );
  }
  open();
  const outcome = isGranted ? "success" : "error";
  showNotification(describe(outcome, restaurantMode), outcome);
}

/** A link that the phone opens Quorvi with takes the same road as a tapped notice. */
function followLink(url: string): void {
  const query = parseAddress(url)?.search;
  if (query) queueNotificationNavigation({ url: `/${query}` });
}
