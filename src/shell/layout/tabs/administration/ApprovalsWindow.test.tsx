import { expect, test, vi } from "vitest";
import type { StoreSettingsForm } from "../../../../admin/settings/storeSettingsForm";
import { QuorviLanguageProvider } from "../../../../core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../../../core/rules/profiles";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../../state/collections";
import { useSession } from "../../../state/session";

vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
vi.mock("../../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { default: ApprovalsWindow } = await import("./ApprovalsWindow");

const show = prepareTestPage();

test("a new PIN is asked for by the profile that gets it, whatever name the request gives", () => {
  const ana: TeamProfile = { id: "ana", name: "Ana", role: "master", isOwner: true, storeId: "shop" };
  mergeRowsIntoState("stores", [{ id: "shop" }]);
  mergeRowsIntoState("profiles", [ana]);
  mergeRowsIntoState("authorization_logs", [
    { id: "r1", storeId: "shop", type: "pin_reset", status: "pending", profileId: "ana", profileName: "Caja 1" },
  ]);
  useSession.setState({ activeStoreId: "shop", selectedProfile: ana });
  show(
    <QuorviLanguageProvider>
      <ApprovalsWindow settings={{} as StoreSettingsForm} restaurantMode={false} onClose={() => {}} />
    </QuorviLanguageProvider>,
  );
  const requests = [...document.querySelectorAll("li")].map((request) => request.getAttribute("aria-label"));
  expect(requests).toEqual(["Cambio de PIN: Ana"]);
});
