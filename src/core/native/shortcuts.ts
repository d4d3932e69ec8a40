import { registerPlugin } from "@capacitor/core";
import { productAddress } from "../settings/deploymentSettings";
import { callNativePluginInTime, isQuorviNativeAndroid } from "./nativeBridge";

/** An icon on the phone's home screen that opens the debts at once. */
interface ShortcutsPlugin {
  createDebtShortcut(shortcut: { title: string; url: string }): Promise<ShortcutAnswer>;
  consumeDebtShortcutLaunch(): Promise<ShortcutLaunch>;
}

interface ShortcutAnswer {
  supported?: boolean;
  /** The system has been asked to put the icon there. */
  requested?: boolean;
  reason?: string;
}

interface ShortcutLaunch {
  opened?: boolean;
  supported?: boolean;
  native?: boolean;
  timeout?: true;
}

const QuorviShortcuts = registerPlugin<ShortcutsPlugin>("QuorviShortcuts");

export async function createNativeDebtShortcut({
  title = "Deudas Quorvi",
  url = `${productAddress}/?open=finances&panel=deudas`,
} = {}): Promise<ShortcutAnswer> {
  const refuse = (reason: string) => ({ supported: false, requested: false, reason });
  if (!isQuorviNativeAndroid()) return refuse("unsupported-runtime");
  return callNativePluginInTime({
    label: "create-debt-shortcut",
    call: () => QuorviShortcuts.createDebtShortcut({ title, url }),
    neutral: refuse("plugin-unavailable"),
    late: refuse("timeout"),
  });
}

/** Whether that icon opened the application; told once. */
export function consumeNativeDebtShortcutLaunch(): Promise<ShortcutLaunch | null> {
  return callNativePluginInTime({
    label: "consume-debt-shortcut-launch",
    call: () => QuorviShortcuts.consumeDebtShortcutLaunch(),
    neutral: null,
    late: { opened: false, supported: false, native: true, timeout: true } as const,
  });
}
