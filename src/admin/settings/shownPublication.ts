/*
 * Holds the one publication on show in a store shared by the whole app. showPublication sets it,
 * passes progress on through changePublication, and clears it at the end.
 */
import { create } from "zustand";
import type { PublishProgressEvent } from "../../catalog/publish/publication";

interface ShownPublication {
  label: string;
  progress?: PublishProgressEvent;
  /** True when the person continues with something else meanwhile. */
  isInBackground: boolean;
}

/** The publication that is running after settings were saved. */
export const useShownPublication = create<{ publication?: ShownPublication }>(() => ({}));

export async function showPublication<Result>(
  label: string,
  publish: (onProgress: (progress: PublishProgressEvent) => void) => Promise<Result>,
): Promise<Result> {
  useShownPublication.setState({ publication: { label, isInBackground: false } });
  try {
    // A progress event without a message keeps the present label.
    return await publish((progress) =>
      changePublication({ progress, ...(progress.message && { label: progress.message }) }),
    );
  } finally {
    // Also runs when publishing fails; the error still reaches the caller.
    useShownPublication.setState({ publication: undefined });
  }
}

export function changePublication(change: Partial<ShownPublication>): void {
  // Without a publication it stays undefined, so a late change can't bring back one that ended.
  useShownPublication.setState(({ publication }) => ({ publication: publication && { ...publication, ...change } }));
}
