import { useEffect, useState } from "react";
import { toIsoDateText } from "../../ui/controls/calendarDates";

const LOOK_EVERY_MS = 5 * 60_000;

/** The day on the device's own calendar: many a till stays open overnight. */
export function useToday(): string {
  const [today, setToday] = useState(() => toIsoDateText(new Date()));
  useEffect(() => {
    const timer = setInterval(() => setToday(toIsoDateText(new Date())), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  return today;
}
