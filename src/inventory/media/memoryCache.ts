import { isQuorviNativePlatform } from "../../core/native/nativeBridge";

interface MemoryLimits {
  maxEntries: number;
  maxBytes: number;
}

const MEBIBYTE = 1_048_576;

/** The limits are lower in the native shell, which shares a phone's memory with everything else that runs on it. */
export function getMemoryLimits(): MemoryLimits {
  return isQuorviNativePlatform()
    ? { maxEntries: 32, maxBytes: 8 * MEBIBYTE }
    : { maxEntries: 96, maxBytes: 24 * MEBIBYTE };
}

/**
 * Keeps the photos that were seen last, for a row's first drawing. The photo that wasn't used for the longest time is
 * removed first.
 */
export class InventoryMediaMemoryCache {
  /** The copies by their last use, oldest first. */
  private readonly copies = new Map<string, string>();
  private bytes = 0;

  constructor(private readonly limits: MemoryLimits) {}

  /** Returns an empty text if there is no copy. */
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
