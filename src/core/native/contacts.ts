/*
 * Lets a person pick one phone contact, through the Android shell's plugin if it has one, else
 * through the browser's picker. Both ways end in the same shape, which also tells a dismissed
 * choice from a device without any picker.
 */
import { Capacitor, registerPlugin } from "@capacitor/core";
import { isQuorviNativeAndroid } from "./nativeBridge";

export interface PickedContact {
  cancelled?: boolean;
  /** There is no way to pick a contact here. */
  unavailable?: true;
  name?: string;
  phone?: string;
}

interface ContactPickerPlugin {
  pickPhoneContact(): Promise<PickedContact>;
}

/** What some browsers on phones offer. */
interface BrowserContactPicker {
  select(properties: string[], options: { multiple: boolean }): Promise<{ name?: string[]; tel?: string[] }[]>;
}

const PLUGIN_NAME = "QuorviContactPicker";
const QuorviContactPicker = registerPlugin<ContactPickerPlugin>(PLUGIN_NAME);

export function canPickPhoneContact(): boolean {
  return hasNativePicker() || getBrowserPicker() !== undefined;
}

/**
 * The shell's answer is passed on unchanged. The browser gives lists, of which the first name and
 * number are taken; an empty selection means that nobody was chosen.
 */
export async function pickPhoneContact(): Promise<PickedContact> {
  if (hasNativePicker()) return QuorviContactPicker.pickPhoneContact();
  const picker = getBrowserPicker();
  if (!picker) return { unavailable: true };
  const [contact] = await picker.select(["name", "tel"], { multiple: false });
  return contact
    ? { cancelled: false, name: contact.name?.[0] ?? "", phone: contact.tel?.[0] ?? "" }
    : { cancelled: true };
}

function hasNativePicker(): boolean {
  // Registering a plugin yields an object even if the shell lacks it, so its presence must be
  // asked for separately.
  return isQuorviNativeAndroid() && Capacitor.isPluginAvailable(PLUGIN_NAME);
}

function getBrowserPicker(): BrowserContactPicker | undefined {
  // Read from globalThis, a missing navigator is undefined instead of a ReferenceError.
  const { navigator } = globalThis;
  return navigator && "contacts" in navigator ? (navigator.contacts as BrowserContactPicker) : undefined;
}
