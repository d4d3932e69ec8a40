/*
 * Renders the credit reminder hook in a simulated Android shell that still holds one reminder, and
 * checks that it is cancelled once the store gives no credit or has no layaways left.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

// An empty list counts as known just when it is "whole". Otherwise the emptied store, which still
// has the same-day offset, would leave the effect before any sync.
vi.mock("../loading/wholeLists", () => ({ useShownList: () => "whole" }));

const show = prepareTestPage();

function Hook({ run: useIt }: { run: () => void }) {
  useIt();
  return null;
}

test.each([
  { what: "gives no credit any more", fiadosEnabled: false },
  { what: "has been emptied", fiadosEnabled: true },
])("a store that $what is reminded of none, also by a phone that was off meanwhile", async ({ fiadosEnabled }) => {
  const pending = { id: 7, extra: { reminderType: "fiado_due", storeId: "s1", dueDate: "2026-03-08" } };
  const { calls } = openAndroidShell({
    LocalNotifications: { getPending: { notifications: [pending] }, cancel: undefined },
  });
  const { useNativeCreditReminders } = await import("./nativeCreditReminders");
  const { useCollections } = await import("../state/collections");
  const { useSession } = await import("../state/session");
  useCollections.setState({ stores: [{ id: "s1", fiadosEnabled }], layaways: [] });
  const authUser = { uid: "ana", email: null, displayName: null, isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "s1" });
  show(<Hook run={useNativeCreditReminders} />);
  // The sync waits for an idle page and then for the pending list, so the cancel call comes some
  // time after rendering and has to be polled for.
  await expect
    .poll(() => calls.find(({ method }) => method === "cancel")?.options)
    .toEqual({ notifications: [{ id: pending.id }] });
});
