import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { withTimeout } from "../../core/runtime/timeLimits";
import { metaSignup } from "../../core/settings/deploymentSettings";
import { loadMetaSdk } from "./metaSdk";
import type { WhatsappEmbeddedSignup, WhatsappSignupResult } from "./whatsappRecords";

const SIGNUP_LIMIT_MS = 90_000;

/**
 * Opens Meta's window, where the person chooses the store's number. It gives two results, in any order:
 *
 *     a message to our page  → the account and the number
 *     the login's answer     → the code for the cloud
 *
 * If one of them fails, the whole signup fails.
 */
export async function runWhatsappEmbeddedSignup({
  appId,
  configurationId,
}: Pick<WhatsappEmbeddedSignup, "appId" | "configurationId">): Promise<WhatsappSignupResult> {
  const sdk = await loadMetaSdk(appId);
  const end = new AbortController();
  const account = new Promise<Omit<WhatsappSignupResult, "code">>((resolve, reject) => {
    const read = (message: MessageEvent) => {
      const { event, data } = readWhatsappSignupMessage(message) ?? {};
      if (event === "CANCEL" || event === "ERROR") {
        reject(new Error("La conexión con Meta fue cancelada o no se completó."));
      }
      if (event !== "FINISH") return;
      const { waba_id, wabaId, phone_number_id, phoneNumberId } = toFields(data);
      const chosen = { wabaId: firstText(waba_id, wabaId), phoneNumberId: firstText(phone_number_id, phoneNumberId) };
      if (chosen.wabaId && chosen.phoneNumberId) resolve(chosen);
      else reject(new Error("Meta finalizó sin identificar la cuenta o el número de WhatsApp."));
    };
    window.addEventListener("message", read, { signal: end.signal });
  });
  const login = new Promise<string>((resolve, reject) => {
    sdk.login(
      ({ authResponse }) => {
        if (authResponse?.code) resolve(authResponse.code);
        else reject(new Error("Meta no entregó el código de autorización."));
      },
      {
        config_id: configurationId,
        response_type: "code",
        override_default_response_type: true,
        extras: { setup: {}, featureType: "whatsapp_business_app_onboarding", sessionInfoVersion: "3" },
      },
    );
  });
  try {
    const tooLate = "Meta tardó demasiado en completar la conexión. Inténtalo nuevamente.";
    const [code, chosen] = await withTimeout(Promise.all([login, account]), SIGNUP_LIMIT_MS, tooLate);
    return { code, ...chosen };
  } finally {
    end.abort();
  }
}

/**
 * Reads a message about the signup from Meta's window. Messages from all other pages are ignored, because any page can
 * send some.
 */
export function readWhatsappSignupMessage({ origin, data }: Pick<MessageEvent, "origin" | "data">): Fields | undefined {
  if (!metaSignup.origins.includes(origin)) return undefined;
  const message = toFields(typeof data === "string" ? parseJson(data) : data);
  return message.type === "WA_EMBEDDED_SIGNUP" ? message : undefined;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
