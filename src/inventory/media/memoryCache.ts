import { isQuorviNativePlatform } from "../../core/native/nativeBridge";

interface MemoryLimits {
  maxEntries: number;
  maxBytes: number;
}

const MEBIBYTE = 1_048_576;

/** The shell shares a phone's memory with everything else that runs on it. */
export function getMemoryLimits(): MemoryLimits {
  return isQuorviNativePlatform()
    ? { maxEntries: 32, maxBytes: 8 * MEBIBYTE }
    : { maxEntries: 96, maxBytes: 24 * MEBIBYTE };
}

/** The photos that were seen last, ready for a row's first drawing. What wasn't looked at for longest goes first. */
export class InventoryMediaMemoryCache {
  /** The oldest use first. */
  private readonly copies = new Map<string, string>();
  private bytes = 0;

  constructor(private readonly limits: MemoryLimits) {}

  /** An empty text when it isn't there. */
  get(key: string): string {
    const dataUrl = this.copies.get(key);
    if (!dataUrl) return "";
    this.copies.delete(key);
    this.copies.set(key, dataUrl);
    return dataUrl;
  }

  set(key: string, dataUrl: string): void {
    this.delete(key);
    this.copies.set(key, dataUrl);
    this.bytes += dataUrl.length;
    for (const oldest of this.copies.keys()) {
      if (this.copies.size <= this.limits.maxEntries && this.bytes <= this.limits.maxBytes) return;
      this.delete(oldest);
    }
  }

  delete(key: string): void {
    this.bytes -= this.copies.get(key)?.length ?? 0;
    this.copies.delete(key);
  }
}
