import type { PushMessage } from "../pushes";
import type { Backend } from "../startBackend";
import type { OrderedFailure, OrderedOutcome } from "../testSwitches";

/** The backend's test switches. Connections and delay concern everybody who uses it; `reset` puts everything back. */
export function switchesOf({ url }: Pick<Backend, "url">) {
  const turn = async <Answer = void>(name: string, order: object = {}): Promise<Answer> => {
    const response = await fetch(`${url}/test/${name}`, { method: "POST", body: JSON.stringify(order) });
    if (!response.ok) throw new Error(`The switch ${name} answered ${await response.text()}`);
    return response.json() as Promise<Answer>;
  };
  return {
    /** As a lost network does: open connections break, and so does each new one until they are restored. */
    dropConnections: () => turn("drop-connections"),
    restoreConnections: () => turn("restore-connections"),
    /** Requests wait so long before they are carried out; one whose connection breaks meanwhile never is. */
    delayAnswers: (milliseconds: number) => turn("delay-answers", { milliseconds }),
    failNextCall: (failure: OrderedFailure) => turn("fail-next-call", failure),
    /** What an outside service answers to the next call of a function; its file lists what there is. */
    chooseOutcome: (order: OrderedOutcome) => turn("choose-outcome", order),
    /** Gives the account of this person, who needn't have signed in yet, a store to work in. */
    addSampleStore: (owner: { name: string; email: string }) => turn("add-sample-store", owner),
    /** A restaurant in the middle of an evening: the only store of a new account. */
    addSampleRestaurant: (owner: { name: string; email: string }) => turn("add-sample-restaurant", owner),
    /** What would have been sent to a device by now, the newest last. */
    readPushes: async (token: string) => (await turn<{ messages: PushMessage[] }>("read-pushes", { token })).messages,
    reset: () => turn("reset"),
  };
}
