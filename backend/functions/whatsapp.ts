/*
 * Lets somebody with the right to a store's settings connect a WhatsApp number, choose what it
 * sends, test it, send a notice again and disconnect it. Handlers with `inSteps` read the store in
 * one step and wait for Meta between steps; what they change is written in a later step. The
 * others finish in one call and reach customers by way of the queue. `findOwnNumber` and
 * `requireNumber` give handlers the connection together with the service and the secrets that a
 * request to Meta takes.
 */
import { digitsOnly } from "../../src/core/rules/text";
import { numberDigits } from "../../src/integrations/whatsapp/notificationEvents";
import { normalizeWhatsappNotificationPreferences } from "../../src/integrations/whatsapp/whatsappPreferences";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { settingsKeeper } from "../rights/profileRights";
import type { WhatsappAccount } from "../services/whatsapp";
import {
  connectNumber,
  describeAccount,
  describeNumber,
  findNumber,
  forgetNumber,
  type NumberConnection,
  openAccess,
  readPreferences,
  savePreferences,
  updateNumber,
} from "../whatsapp/connections";
import {
  findNotice,
  findTemplate,
  listEvents,
  listNotices,
  mayRetry,
  queueAgain,
  queueNotice,
} from "../whatsapp/notices";

const LONGEST_EVENT_ID = 160;

/**
 * Sends notices to a store's customers from its own number at WhatsApp. They wait in a queue (`../whatsapp/notices`),
 * which the store's orders fill as well.
 */
export const whatsappFunctions: FunctionGroup = {
  // Works without a connected number too: the list of recent notices is then empty, as notices are
  // looked up by connection.
  whatsappGetStatus(request, call) {
    const { place } = openStore(request, call, [settingsKeeper]);
    const connection = findNumber(call.draft, place);
    // Asks whether the service exists before requiring it, so that the settings can still be shown
    // where WhatsApp isn't set up.
    const available = call.hasService("whatsapp");
    const signup = available ? call.requireService("whatsapp").signup : { appId: "", configurationId: "" };
    return {
      connection: describeNumber(connection),
      preferences: readPreferences(call.draft, place),
      embeddedSignup: { ...signup, available },
      recentNotifications: connection ? listNotices(call.draft, connection) : [],
    };
  },

  whatsappSavePreferences(request, call) {
    const { place } = openStore(request, call, [settingsKeeper]);
    const { enabled, consentRequired, enabledEvents, templates, limits } = normalizeWhatsappNotificationPreferences(
      request.preferences,
    );
    // Picks these five fields by name, so anything else that normalizing returns is neither stored
    // nor answered. The caller gets back what was saved, which can differ from what was sent.
    const preferences = { enabled, consentRequired, enabledEvents, templates, limits };
    savePreferences(call.draft, place, preferences);
    return { preferences };
  },

  whatsappCompleteEmbeddedSignup: {
    // The first step checks the service and the right before the signup code is used. The last one
    // opens the store again, because the right may have gone while Meta was answering.
    async inSteps(request, step) {
      const whatsapp = await step((call) => {
        const whatsapp = call.requireService("whatsapp");
        openStore(request, call, [settingsKeeper]);
        return whatsapp;
      });
      const chosen = { wabaId: readText(request, "wabaId"), phoneNumberId: readText(request, "phoneNumberId") };
      const { account, token } = await whatsapp.openAccount(readText(request, "code"), chosen);
      return step((call) => {
        const { place } = openStore(request, call, [settingsKeeper]);
        // The token is sealed before it reaches the draft, so the connection holds no readable
        // token.
        const connection = connectNumber(call.draft, place, { account, sealedToken: call.secrets.seal(token) });
        return { connection: describeNumber(connection), preferences: readPreferences(call.draft, place) };
      });
    },
  },

  /** Asks Meta about the connection. A refusal is saved first and then reported. */
  whatsappVerifyConnection: {
    async inSteps(request, step) {
      const { whatsapp, secrets, connection } = await step((call) => requireNumber(request, call));
      const save = (answer: Partial<NumberConnection>) => step((call) => updateNumber(call.draft, connection, answer));
      let account: WhatsappAccount;
      try {
        account = await whatsapp.findAccount(openAccess(secrets, connection));
      } catch (error) {
        // Only an answer from Meta marks the token as unverified. During an outage the saved state
        // stays as it was, and the caller still gets the error.
        if (!isUnanswered(error)) await save({ tokenVerified: false });
        throw error;
      }
      return { connection: describeNumber(await save(describeAccount(account))) };
    },
  },

  whatsappListTemplates: {
    // Asks Meta each time and stores nothing, so a template that was just added there can be
    // chosen at once.
    async inSteps(request, step) {
      const { whatsapp, secrets, connection } = await step((call) => requireNumber(request, call));
      const { templates } = await whatsapp.findAccount(openAccess(secrets, connection));
      return { templates };
    },
  },

  // Queues a test like any other notice, so it takes the saved preferences and not what is still
  // being edited on the screen.
  whatsappTestNotification(request, call) {
    requireNumber(request, call);
    const { place, store } = openStore(request, call, [settingsKeeper]);
    // Compares with `true` itself, so a text such as "true" doesn't count as consent.
    if (request.testConsentAccepted !== true) throw refuse("Confirma que puedes enviar una prueba a este número.");
    const to = digitsOnly(readText(request, "to"));
    // Counts digits after the other characters are gone: "+57 300 123 4567" counts as 12. Both
    // limits are allowed lengths.
    if (to.length < numberDigits.fewest || to.length > numberDigits.most) {
      throw new ServiceError("INVALID_ARGUMENT", "Escribe el número con el indicativo del país.");
    }
    const event = listEvents(store).find(({ id }) => id === readText(request, "eventType"));
    // An unknown event and an event without a template both leave this empty, and so end in the
    // same refusal.
    const template = event && findTemplate(readPreferences(call.draft, place), event.id);
    if (!template) throw refuse("Activa este evento, elige su plantilla y guarda antes de enviar la prueba.");
    // Keeps letters, digits, underscores and hyphens, then cuts: "order 12/a" becomes "order12a".
    // If nothing is left, a new id is drawn.
    const id =
      readText(request, "eventId")
        .replace(/[^\w-]/g, "")
        .slice(0, LONGEST_EVENT_ID) || call.newId();
    // The status event fills two places in its template, the others one.
    const parameters = event.id === "custom_order_status_changed" ? ["PRUEBA", "En prueba"] : ["PRUEBA"];
    queueNotice(call.draft, { ...place, id, eventType: event.id, to, template, parameters });
    return { ok: true, id };
  },

  whatsappRetryNotification(request, call) {
    const { connection } = requireNumber(request, call);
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
  whatsappDisconnect: {
    // Without a number there is nothing to do, so disconnecting twice succeeds.
    async inSteps(request, step) {
      const number = await step((call) => findOwnNumber(request, call));
      if (!number) return { ok: true };
      const { whatsapp, secrets, connection } = number;
      try {
        await whatsapp.returnToken(openAccess(secrets, connection));
      } catch (error) {
        // Without an answer the connection stays, and with it the token needed to try again. Any
        // other refusal falls through to the deletion below.
        if (isUnanswered(error)) throw error;
      }
      await step((call) => forgetNumber(call.draft, connection));
      return { ok: true };
    },
  },
};

/** Returns the store's number, with what is needed to ask Meta about it. */
function findOwnNumber(request: PlainRecord, call: FunctionCall) {
  // Comes before the search, so even a store without a number gets an error here if the service is
  // missing.
  const whatsapp = call.requireService("whatsapp");
  const connection = findNumber(call.draft, openStore(request, call, [settingsKeeper]).place);
  return connection && { whatsapp, secrets: call.secrets, connection };
}

/**
 * For handlers that can't go on without a number: turns a missing one into a refusal.
 */
function requireNumber(request: PlainRecord, call: FunctionCall) {
  const number = findOwnNumber(request, call);
  if (number) return number;
  throw refuse("Esta tienda no tiene conectada su cuenta de WhatsApp Business.");
}

/** Returns whether Meta gave no answer. It may then still know the token. */
const isUnanswered = (error: unknown) => !(error instanceof ServiceError) || error.status === "UNAVAILABLE";
