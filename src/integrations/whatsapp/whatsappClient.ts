import {
  type CallableClient,
  type CallableClientSettings,
  createFunctionCaller,
  createMethods,
} from "../../core/backend/callableClient";
import { drawRandomCharacters } from "../../core/rules/codes";
import { runWhatsappEmbeddedSignup } from "./embeddedSignup";
import type { WhatsappNotificationPreferences } from "./whatsappPreferences";
import type {
  WhatsappConnection,
  WhatsappConnectionStatus,
  WhatsappEmbeddedSignup,
  WhatsappMessageTemplate,
} from "./whatsappRecords";

const UNREACHABLE = "No pudimos comunicarnos con Quorvi. Revisa la conexión e inténtalo nuevamente.";

const callableNames = {
  getStatus: "whatsappGetStatus",
  savePreferences: "whatsappSavePreferences",
  disconnect: "whatsappDisconnect",
  listTemplates: "whatsappListTemplates",
  verifyConnection: "whatsappVerifyConnection",
  testNotification: "whatsappTestNotification",
  retryNotification: "whatsappRetryNotification",
  connect: "whatsappCompleteEmbeddedSignup",
};

/** The store and its account. An invited device works in an account that isn't its own. */
interface StoreRequest {
  ownerUid: string;
  storeId: string;
}

interface TestRequest extends StoreRequest {
  /** The telephone number as digits with the country's code. */
  to: string;
  eventType: string;
  testConsentAccepted: boolean;
  /** The id of the test. If the same test is sent again, it keeps its id and counts once. */
  eventId?: string;
}

/** The functions of the cloud. Any field can be missing in their answers, so check it before using it. */
interface KnownMethods {
  getStatus(request: StoreRequest): Promise<Partial<WhatsappConnectionStatus>>;
  savePreferences(
    request: StoreRequest & { preferences: WhatsappNotificationPreferences },
  ): Promise<{ preferences?: unknown }>;
  disconnect(request: StoreRequest): Promise<unknown>;
  listTemplates(request: StoreRequest): Promise<{ templates?: WhatsappMessageTemplate[] }>;
  verifyConnection(request: StoreRequest): Promise<{ connection?: WhatsappConnection }>;
  testNotification(request: TestRequest): Promise<unknown>;
  retryNotification(request: StoreRequest & { outboxId: string }): Promise<unknown>;
  /** Opens Meta's window first, which browsers only allow directly after a press. */
  connect(
    request: StoreRequest & { embeddedSignup: WhatsappEmbeddedSignup },
  ): Promise<{ connection?: WhatsappConnection; preferences?: unknown }>;
}

export type WhatsappNotificationsClient = CallableClient<keyof typeof callableNames, KnownMethods>;

/** Creates the client with which a store sends notices to its customers from its own number. */
export function createWhatsappNotificationsClient(settings: CallableClientSettings): WhatsappNotificationsClient {
  const call = createFunctionCaller(settings, { unreachable: UNREACHABLE });
  return {
    ...createMethods(callableNames, call),
    testNotification: (request) =>
      call(callableNames.testNotification, { eventId: createWhatsappEventId("admin_test"), ...request }),
    async connect({ embeddedSignup, ...place }) {
      return call(callableNames.connect, { ...place, ...(await runWhatsappEmbeddedSignup(embeddedSignup)) });
    },
  };
}

const LONGEST_EVENT_ID = 160;

export function createWhatsappEventId(prefix = "event"): string {
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}_${drawRandomCharacters(10)}`;
  return `${prefix}_${id}`.replace(/[^a-z0-9_-]/gi, "").slice(0, LONGEST_EVENT_ID);
}
