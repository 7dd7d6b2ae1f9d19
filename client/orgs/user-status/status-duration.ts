/** "30min", and from an hour on whole hours: "1hr". */
export function minToTimeString(minutes: number): string {
  return minutes < 60 ? `${minutes}min` : `${Math.floor(minutes / 60)}hr`;
}
