import { toFields } from "../../core/rules/cloudValues";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { keepFirstOfEachId, readSettingId } from "./settingIds";

/** A room with tables, or a terrace. */
export interface RestaurantDiningRoom {
  id: string;
  label: string;
}

export const MOST_DINING_ROOMS = 20;

/** The rooms, each id once: the first holds. */
export function normalizeDiningRooms(stored: unknown): RestaurantDiningRoom[] {
  const rooms = asArray(stored)
    .slice(0, MOST_DINING_ROOMS)
    .map((entry, index) => {
      const room = toFields(entry);
      return {
        id: readSettingId(room.id, `room-${index + 1}`),
        label: sanitizePlainText(room.label, 60) || `Salón ${index + 1}`,
      };
    });
  return keepFirstOfEachId(rooms);
}
