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
  const { useNotices } = await import("./notices");
  const draw = (canOpen: boolean) => act(async () => show(<Hook run={() => useDebtHandOvers(canOpen)} />));
  await draw(canOpenFinances);
  return {
    draw,
    getTab: () => useNavigation.getState().activeTab,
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

test("the installed application opens the file that started it", async () => {
  vi.resetModules();
  const handle = { getFile: async () => new File([file.text], file.filename) } as FileSystemFileHandle;
  window.launchQueue = { setConsumer: (take) => take({ files: [handle] }) };
  const { getTab } = await openApplication();
  await expect.poll(getTab).toBe("finances");
  expect(window.__quorviPendingFinanceDebtImportFile).toMatchObject({ text: file.text, filename: file.filename });
  delete window.launchQueue;
});

test.each([
  ["started the application", { opened: true }, ""],
  ["finds it open", { opened: false }, "quorvi:native-debt-shortcut-launch"],
])("the icon on the home screen leads to the debts when it %s", async (_, consumeDebtShortcutLaunch, event) => {
  openAndroidShell({ QuorviFileSaver: {}, QuorviShortcuts: { consumeDebtShortcutLaunch } });
  await openApplication(false);
  if (event) window.dispatchEvent(new Event(event));
  const { readPendingNotificationNavigation } = await import("../../core/startup/notificationIntent");
  const readSubject = () => readPendingNotificationNavigation()?.data;
  await expect.poll(readSubject).toMatchObject({ open: "finances", panel: "deudas" });
});
