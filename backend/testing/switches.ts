import type { PushMessage } from "../pushes";
import type { Backend } from "../startBackend";
import type { OrderedFailure, OrderedOutcome } from "../testSwitches";

/**
 * Returns the backend's test switches. Connections and delay concern everybody who uses the backend. `reset` puts
 * everything back.
 */
export function switchesOf({ url }: Pick<Backend, "url">) {
  const turn = async <Answer = void>(name: string, order: object = {}): Promise<Answer> => {
    const response = await fetch(`${url}/test/${name}`, { method: "POST", body: JSON.stringify(order) });
    if (!response.ok) throw new Error(`The switch ${name} answered ${await response.text()}`);
    return response.json() as Promise<Answer>;
  };
  return {
    /** Acts like a lost network: open connections break, and so does each new one until they are restored. */
    dropConnections: () => turn("drop-connections"),
    restoreConnections: () => turn("restore-connections"),
    /**
     * Lets requests wait this long before they are carried out. One whose connection breaks in the meantime never is.
     */
    delayAnswers: (milliseconds: number) => turn("delay-answers", { milliseconds }),
    failNextCall: (failure: OrderedFailure) => turn("fail-next-call", failure),
    /**
     * Chooses what an outside service answers to the next call of a function, whose file lists the possible answers.
     */
    chooseOutcome: (order: OrderedOutcome) => turn("choose-outcome", order),
    /** Adds a store to the account of this person, who needn't have signed in yet. */
    addSampleStore: (owner: { name: string; email: string }) => turn("add-sample-store", owner),
    /** Adds a restaurant in the middle of an evening. In a new account it is the only store. */
    addSampleRestaurant: (owner: { name: string; email: string }) => turn("add-sample-restaurant", owner),
    /** Returns what would have been sent to a device by now, newest last. */
    readPushes: async (token: string) => (await turn<{ messages: PushMessage[] }>("read-pushes", { token })).messages,
    reset: () => turn("reset"),
  };
}
