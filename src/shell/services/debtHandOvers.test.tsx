import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const show = prepareTestPage();
const file = { opened: true, text: "{}", filename: "deudas.quorvicreditos" };

function Hook({ run: useIt }: { run: () => void }) {
  useIt();
  return null;
}

beforeEach(() => {
  localStorage.clear();
  delete window.__quorviPendingFinanceDebtImportFile;
});

async function openApplication(canOpenFinances = true) {
  const { useDebtHandOvers } = await import("./debtHandOvers");
  const { useNavigation } = await import("../state/navigation");
  const { useRequests } = await import("../state/requests");
  const { useNotices } = await import("./notices");
  const draw = (canOpen: boolean) => act(async () => show(<Hook run={() => useDebtHandOvers(canOpen)} />));
  await draw(canOpenFinances);
  return {
    draw,
    getTab: () => useNavigation.getState().activeTab,
    isAskedForDebts: () => useRequests.getState().openDebtManagerSignal > 0,
    getNotice: () => useNotices.getState().notification,
  };
}

test("a file with debts that the phone hands over waits for a profile that may see them", async () => {
  openAndroidShell({ QuorviFileSaver: { consumeDebtImportFile: file }, QuorviShortcuts: {} });
  const { draw, getTab } = await openApplication(false);
  expect(getTab()).toBe("pos");
  await draw(true);
  await expect.poll(getTab).toBe("finances");
  expect(window.__quorviPendingFinanceDebtImportFile).toEqual(file);
});

test("a file that the phone can't read is told of", async () => {
  const fail = () => Promise.reject(new Error("unreadable"));
  openAndroidShell({ QuorviFileSaver: { consumeDebtImportFile: fail }, QuorviShortcuts: {} });
  const { getTab, getNotice } = await openApplication();
  await expect.poll(getNotice).toMatchObject({ msg: "No se pudo abrir el archivo de creditos.", type: "error" });
  expect(getTab()).toBe("pos");
});

test("the installed application opens a file that comes while somebody else works here once it may", async () => {
  vi.resetModules();
  let open = (_launch: { files: FileSystemFileHandle[] }) => {};
  window.launchQueue = {
    setConsumer: (take) => {
      open = take;
    },
  };
  const { draw, getTab } = await openApplication();
  await draw(false);
  const handle = { getFile: async () => new File([file.text], file.filename) } as FileSystemFileHandle;
  await act(async () => open({ files: [handle] }));
  expect(getTab()).toBe("pos");
  await draw(true);
  expect(getTab()).toBe("finances");
  const mimeType = "application/vnd.quorvi.credits+json";
  expect(window.__quorviPendingFinanceDebtImportFile).toEqual({
    ...file,
    mimeType,
    sizeBytes: 2,
    pwaFileHandler: true,
  });
  delete window.launchQueue;
});

test.each([
  ["started the application", { opened: true }, ""],
  ["finds it open", { opened: false }, "quorvi:native-debt-shortcut-launch"],
])("the icon on the home screen leads to the debts when it %s", async (_, consumeDebtShortcutLaunch, event) => {
  openAndroidShell({ QuorviFileSaver: {}, QuorviShortcuts: { consumeDebtShortcutLaunch } });
  const { draw, getTab, isAskedForDebts } = await openApplication(false);
  if (event) window.dispatchEvent(new Event(event));
  expect([getTab(), isAskedForDebts()]).toEqual(["pos", false]);
  await draw(true);
  expect([getTab(), isAskedForDebts()]).toEqual(["finances", true]);
});
