import { onSnapshot } from "firebase/firestore";
import { expect, test, vi } from "vitest";
import { noteOwnRequest } from "../../core/backend/ownRequests";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { useTablesNews } from "../state/tablesNews";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("firebase/firestore", async (load) => ({ ...(await load<object>()), onSnapshot: vi.fn(() => () => {}) }));
const { useOperationSignal } = await import("./operationSignal");

const show = prepareTestPage();

function Listener(): null {
  useOperationSignal();
  return null;
}

test("an order that was made here, as for an event, isn't announced, and the board reads it when it opens", () => {
  useSession.setState({ activeStoreId: "fogon", authUser: { uid: "ana", isAnonymous: false } as never });
  show(<Listener />);
  const hear = vi.mocked(onSnapshot).mock.calls[0]?.[1] as unknown as (snapshot: object) => void;
  const tell = (nonce: string, actionId: string) => {
    const signal = { signalNonce: nonce, actionId };
    hear({ data: () => ({ ...signal, news: { order: signal } }), metadata: { fromCache: false } });
    return [useRestaurantOperations.getState().unreadCount, useTablesNews.getState().isBoardOutdated];
  };
  noteOwnRequest({ actionId: "activate-1" });
  expect(tell("1", "order-1")).toEqual([0, false]);
  expect(tell("2", "activate-1")).toEqual([0, true]);
});
