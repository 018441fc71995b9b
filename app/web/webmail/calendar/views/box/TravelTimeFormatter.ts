import { tr } from '../../../locale/translate.ts';

interface WithTravel {
  travelMinutes?: number;
}

/** Writes an occurrence's travel time as plain text; without travel time both texts are empty. */
export const TravelTimeFormatter = {
  /** "1 hour 30 minutes" */
  getTravelTimeString({ travelMinutes = 0 }: WithTravel): string {
    const hours = Math.floor(travelMinutes / 60);
    const minutes = travelMinutes % 60;
    const parts = [
      hours > 0 && tr('%1 [hour|hours]', 'calendar', { t_args: [hours], t_pluralityBy: hours }),
      minutes > 0 && tr('%1 [minute|minutes]', 'calendar', { t_args: [minutes], t_pluralityBy: minutes }),
    ];
    return parts.filter(Boolean).join(' ');
  },

  getTravelTimeTooltip(data: WithTravel): string {
    const time = TravelTimeFormatter.getTravelTimeString(data);
    return time && tr('Travel time: %1', 'calendar', { t_args: [time] });
  },
};
