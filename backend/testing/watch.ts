import { EventEmitter, once } from "node:events";
import { type DocumentData, type FirestoreError, onSnapshot, type Query } from "firebase/firestore";

type Documents = Record<string, DocumentData>;

export interface Watcher {
  /** Everything that the listener has shown, as far as the server has confirmed it. */
  states: Documents[];
  /** Waits for a state for which `fits` returns true. */
  until(fits: (documents: Documents) => boolean): Promise<Documents>;
  /** The error that ends the listener. */
  end: Promise<FirestoreError>;
}

export function watch(query: Query): Watcher {
  const states: Documents[] = [];
  const news = new EventEmitter();
  const end = new Promise<FirestoreError>((resolve) => {
    const show = { includeMetadataChanges: true };
    onSnapshot(
      query,
      show,
      ({ docs, metadata }) => {
        if (metadata.fromCache || metadata.hasPendingWrites) return;
        states.push(Object.fromEntries(docs.map((document) => [document.id, document.data()])));
        news.emit("state");
      },
      resolve,
    );
  });
  return {
    states,
    end,
    async until(fits) {
      for (;;) {
        const latest = states.at(-1);
        if (latest && fits(latest)) return latest;
        await once(news, "state");
      }
    },
  };
}
