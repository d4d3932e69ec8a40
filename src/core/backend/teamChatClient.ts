import {
  type CallableClient,
  type CallableClientSettings,
  createFunctionCaller,
  createMethods,
} from "./callableClient";

const UNREACHABLE = "No pudimos conectar con los chats. Intenta de nuevo en un momento.";

const callableNames = { change: "teamChatChange" };

interface KnownMethods {
  /** Adds what people have done in a store's chats. The answer is the document with all of them. */
  change<Chat>(request: {
    ownerUid: string;
    storeId: string;
    changes: readonly object[];
    members: readonly object[];
    readMarks: readonly object[];
  }): Promise<{ chat: Chat }>;
}

/** The chats of a store's team. */
export const createTeamChatClient = (
  settings: CallableClientSettings,
): CallableClient<keyof typeof callableNames, KnownMethods> =>
  createMethods(callableNames, createFunctionCaller(settings, { unreachable: UNREACHABLE }));
