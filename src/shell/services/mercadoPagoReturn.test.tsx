// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const show = prepareTestPage();
const address = "https://quorvi-local.localhost/integrations/mercadopago/complete?oauth=success&attempt=a1";

/** Loaded inside the shell. */
function Service({ follow }: { follow: () => void }) {
  follow();
  return null;
}

test("who comes back from Mercado Pago reads once how it went, as soon as the store's settings are theirs to open", async () => {
  const shell = openAndroidShell({ App: { getLaunchUrl: { url: address } }, Browser: { close: undefined } });
  const { useMercadoPagoReturn } = await import("./mercadoPagoReturn");
  const { useCollections } = await import("../state/collections");
  const { useSession } = await import("../state/session");
  const { useNavigation } = await import("../state/navigation");
  const { useNotices } = await import("./notices");
  const readNotices = () => useNotices.getState().recentNotices.map(({ msg }) => msg);
  show(<Service follow={useMercadoPagoReturn} />);
  await expect.poll(() => shell.calls).toContainEqual(expect.objectContaining({ method: "close" }));
  expect(readNotices()).toEqual([]);

  act(() => {
    useCollections.setState({ stores: [{ id: "s1" }] });
    useSession.setState({
      activeStoreId: "s1",
      selectedProfile: { id: "owner", storeId: "s1", name: "Ana", role: "master", isOwner: true },
    });
  });
  expect(useNavigation.getState().activeTab).toBe("admin");
  expect(localStorage.getItem("quorvi-admin-settings-section")).toBe("pagos");
  const message = "Mercado Pago quedo vinculado a esta tienda. La pasarela permanece inactiva hasta que la habilites.";
  expect(readNotices()).toEqual([message]);
  act(() => useNavigation.setState({ activeTab: "pos" }));
  await act(async () => shell.emit("App", "appUrlOpen", { url: address }));
  expect(readNotices()).toEqual([message]);
  expect(useNavigation.getState().activeTab).toBe("pos");
});
