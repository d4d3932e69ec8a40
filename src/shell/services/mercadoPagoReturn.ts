import { useEffect, useEffectEvent } from "react";
import {
  getCatalogPaymentReturnMessage,
  type MercadoPagoReturn,
  parseMercadoPagoOAuthReturn,
} from "../../catalog/payments/mercadoPagoReturn";
import { closeMercadoPagoAuthorization } from "../../core/backend/checkoutLaunchers";
import { subscribeNativeAppUrls } from "../../core/native/nativeApp";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { navigateFromNotification } from "../notifications/navigateFromNotification";
import { adminSettingsRequest, requestScreen } from "../settings/screenRequests";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { showNotification } from "./notices";

const PENDING_KEY = "quorvi-catalog-payment-oauth-pending-v1";
const HANDLED_KEY = "quorvi-catalog-payment-oauth-handled-v1";

/**
 * Whoever comes back from Mercado Pago finds the store's payments open, and how it went: at once, or as soon as a store is
 * open whose settings they may change. A browser comes back with the page itself, the Android shell with an address.
 */
export function useMercadoPagoReturn(): void {
  const { store, flags } = useOpenStore();
  const isReady = store !== null && flags.canEditStoreSettings;
  const deliver = useEffectEvent(() => {
    if (isReady) deliverReturn(flags.restaurantMode);
  });
  useEffect(() => {
    if (isReady) deliver();
  }, [isReady]);
  useEffect(() => {
    const arrived = parseMercadoPagoOAuthReturn(window.location.href);
    if (arrived) {
      history.replaceState(history.state, "", "/?open=admin&section=pagos");
      keepReturn(arrived);
      deliver();
    }
    const subscription = subscribeNativeAppUrls(({ url }) => {
      const completion = parseMercadoPagoOAuthReturn(url);
      if (!completion) return void navigateFromNotification({ url, data: { url } });
      void closeMercadoPagoAuthorization();
      // The shell tells the address that started it again each time that the page loads.
      if (readStored(HANDLED_KEY) === completion.completionKey) return;
      keepReturn(completion);
      deliver();
    });
    return () => void subscription.then((stop) => stop());
  }, []);
}

function keepReturn({ status, completionKey }: MercadoPagoReturn): void {
  writeStored(PENDING_KEY, JSON.stringify({ status, completionKey, savedAt: Date.now() }));
}

/** Says once how it went, however often the same address opens. */
function deliverReturn(restaurantMode: boolean): void {
  const { status, completionKey } = toFields(readStoredJson(PENDING_KEY));
  removeStored(PENDING_KEY);
  if (!completionKey) return;
  requestScreen(adminSettingsRequest, "pagos");
  useNavigation.setState({ activeTab: "admin", hasUserNavigated: true });
  if (readStored(HANDLED_KEY) === completionKey) return;
  writeStored(HANDLED_KEY, toText(completionKey));
  const outcome = status === "success" ? "success" : "error";
  showNotification(getCatalogPaymentReturnMessage(restaurantMode, outcome), outcome);
}
