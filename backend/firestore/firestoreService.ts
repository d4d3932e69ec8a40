import { isChecked } from "../asInCloud";
import { readCaller } from "../auth/tokens";
import type { Database } from "../database";
import { ServiceError, toServiceError } from "../errors";
import { type Exchange, parseJsonRecord, type Service } from "../exchange";
import type { Channel } from "./channelSession";
import { Commit } from "./commit";
import { commitTime } from "./documents";
import { ListenStream } from "./listenStream";
import { requireRequestSize } from "./requestSize";
import { requests } from "./requests";
import { readParentName } from "./resourceNames";
import { WebChannel } from "./webChannel";
import { WriteStream } from "./writeStream";

/** Plays Firestore: clients read, write and follow documents in the protocol of the browser's SDK. */
export function createFirestoreService(database: Database): Service {
  const listeners = new Set<ListenStream>();
  database.subscribe((changes) => {
    const commit = new Commit(changes);
    for (const listener of listeners) listener.showCommit(commit);
  });
  const listenChannel = new WebChannel((authorization, channel) => {
    const visitor = { caller: readCaller(database, authorization), reader: database };
    const listened = isChecked ? delayNews(channel) : channel;
    const listener: ListenStream = new ListenStream(visitor, listened, () => listeners.delete(listener));
    listeners.add(listener);
    return listener;
  });
  const writeChannel = new WebChannel((authorization, channel) => {
    return new WriteStream(database, readCaller(database, authorization), channel);
  });
  // Sets a first time to read at. It is later than any that clients have seen of this folder, or of another one in its
  // place.
  const started = database.change(commitTime).catch(toServiceError);

  return {
    async handle(exchange) {
      await started;
      if (exchange.path === "/google.firestore.v1.Firestore/Listen/channel") await listenChannel.handle(exchange);
      else if (exchange.path === "/google.firestore.v1.Firestore/Write/channel") await writeChannel.handle(exchange);
      else await answerRequest(database, exchange);
    },
    close() {
      listenChannel.close();
      writeChannel.close();
    },
  };
}

const NEWS_DELAY_MS = 30;
/** Tests may stop the clock. */
const { setTimeout: runLater } = globalThis;

/**
 * In the cloud, whoever writes has their answer before listeners hear of it. What a device follows, the SDK's reads then
 * show as it was before. So it is in all tests.
 */
const delayNews = (channel: Channel): Channel => ({
  send: (message) => void runLater(() => channel.send(message), NEWS_DELAY_MS),
  fail: (error) => void runLater(() => channel.fail(error), NEWS_DELAY_MS),
});

async function answerRequest(database: Database, exchange: Exchange): Promise<void> {
  const [, place, verb = ""] = /^\/v1\/(.+):(\w+)$/.exec(decodePath(exchange.path)) ?? [];
  const answer = requests.get(verb);
  if (!place || !answer) throw new ServiceError("UNIMPLEMENTED", `The backend has no call "${exchange.path}".`);
  const caller = readCaller(database, exchange.header("Authorization"));
  const parent = readParentName(place);
  const body = await exchange.readBody();
  requireRequestSize(body.length);
  exchange.answerJson(await answer(database, { caller, parent, body: parseJsonRecord(body.toString("utf8")) }));
}

function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    throw new ServiceError("INVALID_ARGUMENT", `The address is not encoded properly: ${path}`);
  }
}
