/*
 * Joins the connection read from the cloud, a draft of the preferences and the state of the
 * running operation into one object for a screen. A load calls `readStatus` and hands the answer
 * to the draft, while the other requests go through `run` with a key, texts, a request and a
 * handler for its answer. Edits touch only the draft until `save` sends it, and the cloud's answer
 * then replaces it. Which dialog is open is also kept here, because some dialogs may only open or
 * close once an answer has come.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { ShowNotification } from "../../ui/feedback/notification";
import { describeFailure, useOperations } from "../useOperations";
import { DEFAULT_TEMPLATE_LANGUAGE } from "./notificationEvents";
import { useConnectionStatus } from "./useConnectionStatus";
import { useNoticePreferences } from "./useNoticePreferences";
import type { WhatsappNotificationsClient } from "./whatsappClient";
import type { WhatsappMessageTemplate } from "./whatsappRecords";

interface WhatsappNotificationSettings {
  client: WhatsappNotificationsClient;
  place: { ownerUid: string; storeId: string };
  showNotification: ShowNotification;
}

/**
 * The key of the operation under way. A retry carries the id of its notice, so that a screen can
 * tell which one is being retried.
 */
type Operation = "loading" | "connect" | "verify" | "templates" | "save" | "disconnect" | "test" | `retry:${string}`;

interface LoadSettings {
  /** Returns true when the answer is no longer needed. */
  isOver?: () => boolean;
  /**
   * Receives the same text that goes into `errorText`. The first load passes no such function, so
   * its failure is only kept there.
   */
  onFailure?: (message: string) => void;
}

export type WhatsappDialog = "templates" | "test" | "disconnect";

export type WhatsappNotifications = ReturnType<typeof useWhatsappNotifications>;

/**
 * Holds the connection of a store's WhatsApp number and the preferences for its notices. Each store needs a new instance, so
 * that no answer reaches another store.
 *
 *     first load  ──▶ sets the connection, the last notice and the preferences
 *     later loads ──▶ set the connection and the last notice, and keep the preferences that somebody is editing
 */
export function useWhatsappNotifications({ client, place, showNotification }: WhatsappNotificationSettings) {
  const { status, lastNotice, readStatus, changeStatus } = useConnectionStatus(() => client.getStatus({ ...place }));
  const draft = useNoticePreferences();
  const { preferences } = draft;
  const [templates, setTemplates] = useState<readonly WhatsappMessageTemplate[]>([]);
  const operations = useOperations<Operation>(showNotification, "loading");
  const { busyKey: busy, setBusyKey: setBusy, errorText, setErrorText, run } = operations;
  const [dialog, setDialog] = useState<WhatsappDialog>();
  const closeDialog = () => setDialog(undefined);

  // Sets the busy key and the error itself instead of using `run`, because it has to be able to
  // stop halfway. After a failure `answer` is undefined and `message` holds the text, so the draft
  // stays as it was.
  const load = async ({ isOver, onFailure }: LoadSettings = {}) => {
    setBusy("loading");
    setErrorText("");
    let message = "";
    const answer = await readStatus().catch((error: unknown) => {
      message = describeFailure(error, NOT_READ);
    });
    // Has to come after the wait and before the lines that set state: an answer for a screen that
    // has gone must not reach the draft or report a failure.
    if (isOver?.()) return;
    // Edits survive a later load, since only the first reading is taken over. If the first load
    // failed, the next one that succeeds still counts as the first.
    if (answer) draft.keepFirstPreferences(answer.preferences);
    setBusy("");
    setErrorText(message);
    if (message) onFailure?.(message);
  };
  // Lets the effect call the newest `load` without listing it as a dependency, which would start
  // another load on every render.
  const loadAtFirst = useEffectEvent(load);
  useEffect(() => {
    // Belongs to this run of the effect alone. If React runs the effect twice, as in strict mode,
    // the first run's answer is dropped and the second's is used.
    let isOver = false;
    void loadAtFirst({ isOver: () => isOver });
    return () => {
      isOver = true;
    };
  }, []);

  // Refreshes the status after a test or a retry without showing "loading". It catches its own
  // failure, so a notice that was queued isn't reported as failed just because the reading
  // afterwards went wrong.
  const readQuietly = async () => {
    await readStatus().catch((error: unknown) => setErrorText(describeFailure(error, NOT_READ)));
  };

  return {
    status,
    lastNotice,
    preferences,
    hasUnsavedPreferences: draft.hasUnsavedPreferences,
    templates,
    busy,
    errorText,
    dialog,
    openDialog: setDialog,
    closeDialog,
    loadAgain: () => load({ onFailure: (message) => showNotification(message, "error") }),

    connect() {
      const { embeddedSignup } = status ?? {};
      // Also true while the status hasn't been read, since `embeddedSignup` is missing then.
      // Nothing is waited for before `run`, because the browser only lets Meta's window open
      // directly after the press.
      if (embeddedSignup?.available !== true) {
        showNotification("La conexión de Meta todavía no está habilitada en producción.", "error");
        return undefined;
      }
      const texts = {
        success: "Cuenta de Meta conectada y suscrita a webhooks.",
        fallback: "No pudimos conectar Meta.",
      };
      return run(
        "connect",
        texts,
        () => client.connect({ ...place, embeddedSignup }),
        (answer) => {
          changeStatus({ connection: answer.connection });
          // Unlike a load, this replaces the draft even if it has unsaved edits, and counts as the
          // first reading.
          draft.keepPreferences(answer.preferences);
        },
      );
    },

    verify: () =>
      run(
        "verify",
        {
          success: "Token, número y suscripción de webhooks verificados.",
          fallback: "Meta no pudo verificar la conexión.",
        },
        () => client.verifyConnection({ ...place }),
        ({ connection }) => changeStatus({ connection }),
      ),

    openTemplates: () =>
      run(
        "templates",
        { fallback: "No pudimos consultar las plantillas de Meta." },
        () => client.listTemplates({ ...place }),
        (answer) => {
          // The list can be missing in the answer and then counts as empty. The dialog opens only
          // after the list is set, so a failed request leaves it closed.
          setTemplates(answer.templates ?? []);
          setDialog("templates");
        },
      ),

    save: () =>
      run(
        "save",
        { success: "Notificaciones de WhatsApp guardadas.", fallback: "No pudimos guardar la configuración." },
        () => client.savePreferences({ ...place, preferences }),
        (answer) => {
          // The cloud's version becomes both the draft and the saved state, so
          // `hasUnsavedPreferences` turns false.
          draft.keepPreferences(answer.preferences);
          closeDialog();
        },
      ),

    sendTest: (test: { to: string; eventType: string; testConsentAccepted: boolean }, onSent: () => void) =>
      run(
        "test",
        {
          success: "Prueba puesta en cola. Actualiza el estado en unos segundos.",
          fallback: "No pudimos poner la prueba en cola.",
        },
        () => client.testNotification({ ...place, ...test }),
        () => {
          closeDialog();
          onSent();
          return readQuietly();
        },
      ),

    retry: (outboxId: string) =>
      run(
        `retry:${outboxId}`,
        { success: "Reintento puesto en cola.", fallback: "No pudimos reintentar el envío." },
        () => client.retryNotification({ ...place, outboxId }),
        readQuietly,
      ),

    disconnect: () =>
      run(
        "disconnect",
        {
          success: "Meta confirmó la desconexión y Quorvi eliminó el token.",
          fallback: "No pudimos desconectar Meta.",
        },
        () => client.disconnect({ ...place }),
        () => {
          // Sets the result here instead of reading the status again. The preferences aren't
          // touched, so the draft outlives the connection.
          changeStatus({ connection: { status: "disconnected" }, recentNotifications: [] });
          closeDialog();
        },
      ),

    changeEnabled: draft.changeEnabled,
    changeEvent: draft.changeEvent,

    chooseTemplate(eventId: string, name: string) {
      // Takes the language of the first template with this name. If "paid" is listed in "es" and
      // then in "en", the choice is "es", and `chooseLanguage` can change it afterwards. A name
      // that isn't listed, as before the templates have been read, gets the default language.
      const languageCode = templates.find((one) => one.name === name)?.languageCode ?? DEFAULT_TEMPLATE_LANGUAGE;
      draft.changeTemplate(eventId, { name, languageCode });
    },

    chooseLanguage: (eventId: string, languageCode: string) => draft.changeTemplate(eventId, { languageCode }),
  };
}

const NOT_READ = "No pudimos consultar WhatsApp.";
