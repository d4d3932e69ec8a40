import { digitsOnly } from "../../src/core/rules/text";
import { numberDigits } from "../../src/integrations/whatsapp/notificationEvents";
import { normalizeWhatsappNotificationPreferences } from "../../src/integrations/whatsapp/whatsappPreferences";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { settingsKeeper } from "../rights/profileRights";
import {
  connectNumber,
  describeAccount,
  describeNumber,
  findNumber,
  forgetNumber,
  type NumberConnection,
  readPreferences,
  saveNumber,
  savePreferences,
} from "../whatsapp/connections";
import { askAccount, exchangeCode, forgetToken } from "../whatsapp/meta/accounts";
import {
  findNotice,
  findTemplate,
  listEvents,
  listNotices,
  mayRetry,
  queueAgain,
  queueNotice,
} from "../whatsapp/notices";

/** The application by which Quorvi asks Meta for the number. The local backend's Meta knows only this one. */
const SIGNUP = { appId: "quorvi-local", configurationId: "quorvi-notices" };
const LONGEST_EVENT_ID = 160;

/**
 * Sends notices to a store's customers from its own number at WhatsApp. They wait in a queue (`../whatsapp/notices`),
 * which the store's orders fill as well. The local backend plays Meta: nothing leaves the machine.
 */
export const whatsappFunctions: FunctionGroup = {
  whatsappGetStatus(request, call) {
    const { place } = openStore(request, call, [settingsKeeper]);
    const connection = findNumber(call.draft, place);
    return {
      connection: describeNumber(connection),
      preferences: readPreferences(call.draft, place),
      embeddedSignup: { ...SIGNUP, available: call.hasService("whatsapp") },
      recentNotifications: connection ? listNotices(call.draft, connection) : [],
    };
  },

  whatsappSavePreferences(request, call) {
    const { place } = openStore(request, call, [settingsKeeper]);
    const { enabled, consentRequired, enabledEvents, templates, limits } = normalizeWhatsappNotificationPreferences(
      request.preferences,
    );
    const preferences = { enabled, consentRequired, enabledEvents, templates, limits };
    savePreferences(call.draft, place, preferences);
    return { preferences };
  },

  whatsappCompleteEmbeddedSignup(request, call) {
    const { place } = openStore(request, call, [settingsKeeper]);
    const chosen = { wabaId: readText(request, "wabaId"), phoneNumberId: readText(request, "phoneNumberId") };
    const { account, token } = exchangeCode(call.draft, readText(request, "code"), chosen);
    const connection = connectNumber(call.draft, place, { account, sealedToken: call.secrets.seal(token) });
    return { connection: describeNumber(connection), preferences: readPreferences(call.draft, place) };
  },

  /** Asks Meta about the connection. A refusal is saved first and then reported. */
  whatsappVerifyConnection: {
    async inSteps(request, step) {
      const outcome = await step((call) => {
        const connection = requireNumber(request, call);
        try {
          const verified = { ...connection, ...describeAccount(askMeta(call, connection)) };
          saveNumber(call.draft, verified);
          return { connection: describeNumber(verified) };
        } catch (error) {
          if (isUnanswered(error)) throw error;
          saveNumber(call.draft, { ...connection, tokenVerified: false });
          return error as ServiceError;
        }
      });
      if (outcome instanceof ServiceError) throw outcome;
      return outcome;
    },
  },

  whatsappListTemplates(request, call) {
    const { templates } = askMeta(call, requireNumber(request, call));
    return { templates: templates.map(({ body, ...template }) => template) };
  },

  whatsappTestNotification(request, call) {
    requireNumber(request, call);
    const { place, store } = openStore(request, call, [settingsKeeper]);
    if (request.testConsentAccepted !== true) throw refuse("Confirma que puedes enviar una prueba a este número.");
    const to = digitsOnly(readText(request, "to"));
    if (to.length < numberDigits.fewest || to.length > numberDigits.most) {
      throw new ServiceError("INVALID_ARGUMENT", "Escribe el número con el indicativo del país.");
    }
    const event = listEvents(store).find(({ id }) => id === readText(request, "eventType"));
    const template = event && findTemplate(readPreferences(call.draft, place), event.id);
    if (!template) throw refuse("Activa este evento, elige su plantilla y guarda antes de enviar la prueba.");
    const id =
      readText(request, "eventId")
        .replace(/[^\w-]/g, "")
        .slice(0, LONGEST_EVENT_ID) || call.newId();
    const parameters = event.id === "custom_order_status_changed" ? ["PRUEBA", "En prueba"] : ["PRUEBA"];
    queueNotice(call.draft, { ...place, id, eventType: event.id, to, template, parameters });
    return { ok: true, id };
  },

  whatsappRetryNotification(request, call) {
    const connection = requireNumber(request, call);
    const notice = findNotice(call.draft, connection, readText(request, "outboxId"));
    if (!notice) throw new ServiceError("NOT_FOUND", "Este envío ya no existe.");
    // If the button was pressed twice, the notice is on its way already.
    if (mayRetry(notice)) queueAgain(call.draft, notice);
    return { ok: true };
  },

  /**
   * Disconnects the number. The token is deleted once Meta has released the number, or when the token is of no use any
   * more.
   */
  whatsappDisconnect(request, call) {
    const connection = findNumber(call.draft, openStore(request, call, [settingsKeeper]).place);
    if (!connection) return { ok: true };
    try {
      const token = call.secrets.open(connection.sealedToken);
      forgetToken(call.draft, askAccount(call.draft, connection.phoneNumberId, token), token);
    } catch (error) {
      if (isUnanswered(error)) throw error;
    }
    forgetNumber(call.draft, connection);
    return { ok: true };
  },
};

function requireNumber(request: PlainRecord, call: FunctionCall): NumberConnection {
  const connection = findNumber(call.draft, openStore(request, call, [settingsKeeper]).place);
  if (connection) return connection;
  throw refuse("Esta tienda no tiene conectada su cuenta de WhatsApp Business.");
}

/** Returns whether Meta gave no answer. It may then still know the token. */
const isUnanswered = (error: unknown) => !(error instanceof ServiceError) || error.status === "UNAVAILABLE";

const askMeta = ({ draft, secrets }: FunctionCall, { phoneNumberId, sealedToken }: NumberConnection) =>
  askAccount(draft, phoneNumberId, secrets.open(sealedToken));
