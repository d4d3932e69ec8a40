import { expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import ArchivedStoreScreen from "./ArchivedStoreScreen";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../loading/useLiveStore", () => ({ useLiveStore() {} }));

const show = prepareTestPage();

test("on a phone that colleagues share, who worked in an archived store makes room for who works in another", () => {
  const camila = { id: "camila", storeId: "centro", name: "Camila", role: "sales" as const };
  const laura = { ...camila, id: "laura", permissions: ["stores_manage_all"] };
  useInvite.setState({ inviteId: "i1" });
  useCollections.setState({
    stores: [{ id: "centro", name: "Centro", archived: true }, { id: "norte" }],
    profiles: [camila, laura],
  });
  useSession.setState({ activeStoreId: "centro", selectedProfile: camila, profileLockActive: false });
  show(
    <QuorviLanguageProvider>
      <ArchivedStoreScreen />
    </QuorviLanguageProvider>,
  );
  click(findButton("Cambiar perfil"));
  expect(useSession.getState()).toMatchObject({ selectedProfile: null, profileLockActive: true });
});
