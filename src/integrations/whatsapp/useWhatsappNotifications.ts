import { useEffect, useEffectEvent, useRef, useState } from "react";
import { isSameValue } from "../../core/rules/fingerprint";
import type { ShowNotification } from "../../ui/feedback/notification";
import { describeFailure, useOperations } from "../useOperations";
import { DEFAULT_TEMPLATE_LANGUAGE } from "./notificationEvents";
import type { WhatsappNotificationsClient } from "./whatsappClient";
import {
  type ChosenTemplate,
  normalizeWhatsappNotificationPreferences,
  type WhatsappNotificationPreferences,
} from "./whatsappPreferences";
import type { WhatsappConnectionStatus, WhatsappMessageTemplate } from "./whatsappRecords";

interface WhatsappNotificationSettings {
  client: WhatsappNotificationsClient;
  place: { ownerUid: string; storeId: string };
  showNotification: ShowNotification;
}

type Operation = "loading" | "connect" | "verify" | "templates" | "save" | "disconnect" | "test" | `retry:${string}`;

interface LoadSettings {
  /** Returns true when the answer is no longer needed. */
  isOver?: () => boolean;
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
  const [status, setStatus] = useState<Partial<WhatsappConnectionStatus>>();
  const [preferences, setPreferences] = useState(() => normalizeWhatsappNotificationPreferences());
  const [savedPreferences, setSavedPreferences] = useState(preferences);
  const [templates, setTemplates] = useState<readonly WhatsappMessageTemplate[]>([]);
  const operations = useOperations<Operation>(showNotification, "loading");
  const { busyKey: busy, setBusyKey: setBusy, errorText, setErrorText, run } = operations;
  const [dialog, setDialog] = useState<WhatsappDialog>();
  const latestRead = useRef(0);
  const werePreferencesRead = useRef(false);

  /** Reads the state. Resolves to undefined when a newer request was sent meanwhile. */
  const askStatus = async () => {
    latestRead.current++;
    const read = latestRead.current;
    const answer = await client.getStatus({ ...place });
    return read === latestRead.current ? answer : undefined;
  };
  const takeOver = (answer: Partial<WhatsappConnectionStatus> | undefined) => {
    if (answer) setStatus(answer);
  };
  const load = async ({ isOver, onFailure }: LoadSettings = {}) => {
    setBusy("loading");
    setErrorText("");
    let message = "";
    const answer = await askStatus().catch((error: unknown) => {
      message = describeFailure(error, NOT_READ);
    });
    if (isOver?.()) return;
    takeOver(answer ?? undefined);
    // The preferences are only taken over once. A later load comes after a failure, and must not discard what somebody
    // was about to save.
    if (answer && !werePreferencesRead.current) keepPreferences(answer.preferences);
    setBusy("");
    setErrorText(message);
    if (message) onFailure?.(message);
  };
  const readQuietly = async () => {
    await askStatus().then(takeOver, (error) => setErrorText(describeFailure(error, NOT_READ)));
  };
  const keepPreferences = (value: unknown) => {
    werePreferencesRead.current = true;
    const known = normalizeWhatsappNotificationPreferences(value);
    setPreferences(known);
    setSavedPreferences(known);
  };

  const loadAtFirst = useEffectEvent(load);
  useEffect(() => {
    let isOver = false;
    void loadAtFirst({ isOver: () => isOver });
    return () => {
      isOver = true;
    };
  }, []);

  const [lastNotice] = status?.recentNotifications ?? [];
  const look = useEffectEvent(() => askStatus().then(takeOver, () => {}));
  useFollowedNotice(lastNotice, look);

  const keepConnection = (changes: Partial<WhatsappConnectionStatus>) => {
    // Makes requests that are still running have no effect, because their answers lack this change.
    latestRead.current++;
    setStatus((known) => ({ ...known, ...changes }));
  };
  const closeDialog = () => setDialog(undefined);

  return {
    status,
    lastNotice,
    preferences,
    hasUnsavedPreferences: !isSameValue(preferences, savedPreferences),
    templates,
    busy,
    errorText,
    dialog,
    openDialog: setDialog,
    closeDialog,
    loadAgain: () => load({ onFailure: (message) => showNotification(message, "error") }),

    connect() {
      const { embeddedSignup } = status ?? {};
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
          keepConnection({ connection: answer.connection });
          keepPreferences(answer.preferences);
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
        ({ connection }) => keepConnection({ connection }),
      ),

    openTemplates: () =>
      run(
        "templates",
        { fallback: "No pudimos consultar las plantillas de Meta." },
        () => client.listTemplates({ ...place }),
        (answer) => {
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
          keepPreferences(answer.preferences);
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
          keepConnection({ connection: { status: "disconnected" }, recentNotifications: [] });
          closeDialog();
        },
      ),

    changeEnabled: (enabled: boolean) => setPreferences((known) => ({ ...known, enabled })),

    changeEvent: (eventId: string, isOn: boolean) =>
      setPreferences((known) => ({ ...known, enabledEvents: { ...known.enabledEvents, [eventId]: isOn } })),

    chooseTemplate(eventId: string, name: string) {
      const languageCode = templates.find((one) => one.name === name)?.languageCode ?? DEFAULT_TEMPLATE_LANGUAGE;
      setPreferences((known) => changeTemplate(known, eventId, { name, languageCode }));
    },

    chooseLanguage: (eventId: string, languageCode: string) =>
      setPreferences((known) => changeTemplate(known, eventId, { languageCode })),
  };
}

const NOT_READ = "No pudimos consultar WhatsApp.";

function changeTemplate(
  preferences: WhatsappNotificationPreferences,
  eventId: string,
  changes: Partial<ChosenTemplate>,
): WhatsappNotificationPreferences {
  const { templates } = preferences;
  return { ...preferences, templates: { ...templates, [eventId]: { ...templates[eventId], ...changes } } };
}

const ON_ITS_WAY = ["queued", "processing", "retrying", "sent"];
const FIRST_LOOK_MS = 2_000;
const LAST_LOOK_MS = 60_000;

/**
 * Reads the state again while the latest notice is on its way, so that its sender sees it arrive. The pauses get longer
 * each time.
 */
function useFollowedNotice(notice: { id: string; status: string } | undefined, look: () => Promise<void>): void {
  const lookAgain = useEffectEvent(look);
  const { id = "", status = "" } = notice ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: another notice is followed from its beginning
  useEffect(() => {
    if (!ON_ITS_WAY.includes(status)) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = (delayMs: number) => {
      if (delayMs > LAST_LOOK_MS) return;
      timer = setTimeout(() => {
        void lookAgain();
        follow(delayMs * 2);
      }, delayMs);
    };
    follow(FIRST_LOOK_MS);
    return () => clearTimeout(timer);
  }, [id, status]);
}
