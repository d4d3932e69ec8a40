/*
 * Prepares new dining rooms for the settings, either numbered or named by somebody. Neither
 * function changes the list it is given.
 */
import { sanitizePlainText, slugify } from "../../core/rules/text";
import { MOST_DINING_ROOMS, type RestaurantDiningRoom } from "./diningRooms";
import { numberNewEntry } from "./settingIds";

/** "Salón 3", with a number that no other room has. */
export function addNumberedRoom(rooms: readonly RestaurantDiningRoom[]): readonly RestaurantDiningRoom[] {
  const { id, number } = numberNewEntry(rooms, "room");
  return [...rooms, { id, label: `Salón ${number}` }];
}

type RoomAttempt = { room: RestaurantDiningRoom; fault?: undefined } | { fault: string };

/** A room by the name that somebody typed. */
export function createNamedRoom(typed: string, rooms: readonly RestaurantDiningRoom[]): RoomAttempt {
  const label = sanitizePlainText(typed, 60);
  if (!label) return { fault: "Escribe el nombre del nuevo ambiente." };
  const isSame = (room: RestaurantDiningRoom) => room.label.toLocaleLowerCase("es") === label.toLocaleLowerCase("es");
  if (rooms.some(isSame)) return { fault: "Ya existe un ambiente con ese nombre." };
  if (rooms.length >= MOST_DINING_ROOMS) return { fault: `Puedes configurar hasta ${MOST_DINING_ROOMS} ambientes.` };
  // Cutting at 48 characters can leave a hyphen at the end, so the result is slugified again. A
  // name that leaves no slug gets "ambiente".
  const base = slugify(slugify(label).slice(0, 48)) || "ambiente";
  let id = base;
  // Different names can share a slug. With "terraza" and "terraza-2" taken, the new id is
  // "terraza-3".
  for (let number = 2; rooms.some((room) => room.id === id); number++) id = `${base}-${number}`;
  return { room: { id, label } };
}
