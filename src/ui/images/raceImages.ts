export interface ImageAttempt {
  /** Gives a picture's address, or an empty text. Never fails. */
  load: () => Promise<string>;
  delayMs?: number;
}

/** The first picture that arrives; an empty text when none does, or not in time. What comes later is released. */
export function raceImages(attempts: readonly ImageAttempt[], limitMs?: number): Promise<string> {
  return new Promise((resolve) => {
    let isDecided = false;
    let awaited = attempts.length;
    const decide = (src: string) => {
      isDecided = true;
      timers.forEach(clearTimeout);
      resolve(src);
    };
    const receive = (src: string) => {
      if (isDecided) return releaseImage(src);
      awaited--;
      if (src || !awaited) decide(src);
    };
    const timers = attempts.map(({ load, delayMs }) => setTimeout(() => load().then(receive), delayMs));
    if (limitMs) timers.push(setTimeout(() => decide(""), limitMs));
  });
}

/** Object URLs hold their picture in memory until then. */
export function releaseImage(src: string): void {
  if (/^blob:/i.test(src)) URL.revokeObjectURL(src);
}
