/** A picture's address, or the picture itself. */
type Image = string | object;

interface ImageAttempt<Found extends Image = string> {
  /** Resolves to a picture, or to an empty text. Never rejects. */
  load: () => Promise<Found | "">;
  delayMs?: number;
}

/** The first picture that arrives; an empty text when none does, or not in time. What comes later is released. */
export function raceImages<Found extends Image>(
  attempts: readonly ImageAttempt<Found>[],
  limitMs?: number,
): Promise<Found | ""> {
  return new Promise((resolve) => {
    let isDecided = false;
    let awaited = attempts.length;
    const decide = (image: Found | "") => {
      isDecided = true;
      timers.forEach(clearTimeout);
      resolve(image);
    };
    const receive = (image: Found | "") => {
      if (isDecided) return releaseImage(image);
      awaited--;
      if (image || !awaited) decide(image);
    };
    const timers = attempts.map(({ load, delayMs }) => setTimeout(() => load().then(receive), delayMs));
    if (limitMs) timers.push(setTimeout(() => decide(""), limitMs));
  });
}

/** Object URLs hold their picture in memory until then. */
export function releaseImage(image: Image): void {
  if (typeof image === "string" && /^blob:/i.test(image)) URL.revokeObjectURL(image);
}
