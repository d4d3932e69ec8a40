import { create } from "zustand";

/**
 * How often this page has read all that the cloud has of a collection. What can only be judged by whoever knows every record
 * looks again when it changes: on a new device the first records are shown long before the last ones are there.
 */
export const useFullReadings = create<number>(() => 0);

export const countFullReading = () => useFullReadings.setState((count) => count + 1);
