import { updateDoc } from "firebase/firestore";
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { useProfilePresence } from "./profilePresence";

vi.mock("firebase/firestore", async (load) => ({ ...(await load<object>()), updateDoc: vi.fn(async () => {}) }));

const show = prepareTestPage();
const HOUR_MS = 3_600_000;

function Presence() {
  useProfilePresence();
  return null;
}

test("the cloud hears of a profile at most every six hours, and never from an invited device", () => {
  vi.useFakeTimers({ now: new Date("2026-05-10T08:00:00Z") });
  const selectedProfile: TeamProfile = { id: "caja", storeId: "faro", name: "Caja 1", role: "sales" };
  useSession.setState({ activeStoreId: "faro", selectedProfile });
  const open = () => {
    show(null);
    show(<Presence />);
    act(() => vi.runAllTimers());
    return vi.mocked(updateDoc).mock.calls.length;
  };
  act(() => useInvite.setState({ inviteId: "invite" }));
  expect(open()).toBe(0);
  act(() => useInvite.setState({ inviteId: "" }));
  expect(open()).toBe(1);
  vi.setSystemTime(new Date("2026-05-10T13:00:00Z"));
  expect(open()).toBe(1);
  vi.setSystemTime(Date.parse("2026-05-10T08:00:00Z") + 6 * HOUR_MS + 60_000);
  expect(open()).toBe(2);
  expect(vi.mocked(updateDoc).mock.calls[0]?.[1]).toEqual({ lastSeenAt: "2026-05-10T08:00:00.000Z" });
});
