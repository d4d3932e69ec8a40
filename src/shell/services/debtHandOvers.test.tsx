import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import type { TeamProfile } from "../../core/rules/profiles";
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

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const leo: TeamProfile = { id: "leo", storeId: "s1", name: "Leo", role: "sales", permissions: [] };

async function openApplication(profile: TeamProfile | null = ana) {
  const { useDebtHandOvers } = await import("./debtHandOvers");
  const { readPendingNotificationNavigation } = await import("../../core/startup/notificationIntent");
  const { useNavigation } = await import("../state/navigation");
  const { useSession } = await import("../state/session");
  const { useNotices } = await import("./notices");
  const open = async (selectedProfile: TeamProfile | null) => {
    useSession.setState({ selectedProfile });
    await act(async () => show(<Hook run={() => useDebtHandOvers(selectedProfile !== null)} />));
  };
  await open(profile);
  return {
    open,
    getTab: () => useNavigation.getState().activeTab,
    readWaitingLink: () => readPendingNotificationNavigation()?.route,
    getNotice: () => useNotices.getState().notification,
  };
}

test("a file with debts that the phone hands over waits until somebody is there", async () => {
  openAndroidShell({ QuorviFileSaver: { consumeDebtImportFile: file }, QuorviShortcuts: {} });
  const { open, getTab } = await openApplication(null);
  expect(getTab()).toBe("pos");
  await open(ana);
  await expect.poll(getTab).toBe("finances");
  expect(window.__quorviPendingFinanceDebtImportFile).toEqual(file);
});

test("whoever may not see the debts reads who can, and the next one isn't taken there", async () => {
  openAndroidShell({ QuorviFileSaver: { consumeDebtImportFile: file }, QuorviShortcuts: {} });
  const { open, getTab, getNotice } = await openApplication(leo);
  await expect
    .poll(() => getNotice()?.msg)
    .toMatch(/^Este perfil no puede abrir Finanzas. Pídeselo a un administrador/);
  openAndroidShell({ QuorviFileSaver: {}, QuorviShortcuts: {} });
  await open(ana);
  expect(getTab()).toBe("pos");
});

test("a file that the phone can't read is told of", async () => {
  const fail = () => Promise.reject(new Error("unreadable"));
  openAndroidShell({ QuorviFileSaver: { consumeDebtImportFile: fail }, QuorviShortcuts: {} });
  const { getTab, getNotice } = await openApplication();
  await expect.poll(getNotice).toMatchObject({ msg: "No se pudo abrir el archivo de creditos.", type: "error" });
  expect(getTab()).toBe("pos");
});

test("the installed application opens a file that comes while the till is locked as soon as somebody is there", async () => {
  vi.resetModules();
  let handOver = (_launch: { files: FileSystemFileHandle[] }) => {};
  window.launchQueue = {
    setConsumer: (take) => {
      handOver = take;
    },
  };
  const { open, getTab } = await openApplication();
  await open(null);
  const handle = { getFile: async () => new File([file.text], file.filename) } as FileSystemFileHandle;
  await act(async () => handOver({ files: [handle] }));
  expect(getTab()).toBe("pos");
  await open(ana);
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
  const { readWaitingLink } = await openApplication(null);
  if (event) window.dispatchEvent(new Event(event));
  await expect.poll(readWaitingLink).toBe("/?open=finances&panel=deudas");
});
