/*
 * Adds two pages to the app: the menu of the coming school days and what the kitchen knows of the
 * reader's diet. Each method sends a template with its data, and the names in the data are the
 * ones the template reads. The menu is worked out anew from the site's clock at each call, while
 * meals and diets are fixed tables.
 */
import type { UnixSeconds } from '@contract/common';
import { RAVI } from '../../seed/makers-course';
import type { PluginPlan } from './plan';

const DAY = 24 * 60 * 60;

/**
 * The position decides the day: the first meal belongs to the first school day from today on,
 * whichever weekday that is. The number of meals also sets how many days are shown.
 */
const MEALS: readonly { name: string; dessert: string; isMeatless: boolean }[] = [
  { name: 'Pumpkin soup with bread', dessert: 'Apple crumble', isMeatless: true },
  { name: 'Chicken with rice and peas', dessert: 'Yoghurt with honey', isMeatless: false },
  { name: 'Pasta with tomatoes', dessert: 'A pear', isMeatless: true },
  { name: 'Fish fingers and mashed potatoes', dessert: 'Lemon cake', isMeatless: false },
  { name: 'Pancakes, as many as you can', dessert: 'More pancakes', isMeatless: true },
];

/** What the kitchen was told, by user. */
const DIETS: Readonly<Record<number, { meat: boolean; avoids: readonly string[] }>> = {
  [RAVI]: { meat: false, avoids: ['Hazelnuts', 'Celery'] },
};

/** What the kitchen cooks, and what it knows of those who eat. */
export const lunch: PluginPlan = {
  component: 'local_lunch',
  addon: 'lunch',
  strings: {
    en: {
      today: 'Lunch today',
      diet: 'What I eat',
      meatless: 'Only without meat',
      dessert: 'And then: {{name}}',
      meat: 'I eat meat',
      nomeat: 'I eat no meat',
      avoids: 'Never in my food',
      change: 'Has something changed? Tell the kitchen, it writes it down at once.',
    },
    es: {
      today: 'La comida de hoy',
      diet: 'Lo que como',
      meatless: 'Solo sin carne',
      dessert: 'Y después: {{name}}',
      meat: 'Como carne',
      nomeat: 'No como carne',
      avoids: 'Nunca en mi comida',
      change: '¿Ha cambiado algo? Dilo en la cocina, lo apuntan enseguida.',
    },
  },
  handlers: {
    menu: {
      delegate: 'CoreMainMenuDelegate',
      displaydata: { title: 'today', icon: 'restaurant', class: 'lunch-menu' },
      method: 'showMenu',
    },
    diet: {
      delegate: 'CoreSettingsDelegate',
      displaydata: { title: 'diet', icon: 'nutrition', class: 'lunch-diet' },
      method: 'showDiet',
    },
  },
  methods: {
    // The script keeps the switch and filters in the app, so turning it needs no new call. With
    // the switch off all five meals show; with it on, the soup, the pasta and the pancakes remain.
    // Days go out in milliseconds, as JavaScript dates count them, and serve as the key of each
    // row.
    showMenu: ({ site }) => ({
      templates: [
        {
          html: `
<div class="core-column">
  <div class="core-group">
    <label class="core-row">
      <span class="core-row-text">{{ 'plugin.lunch.meatless' | translate }}</span>
      <input type="checkbox" role="switch" [(ngModel)]="isMeatless" />
    </label>
  </div>
  <ul class="core-group">
    @for (meal of findMeals(); track meal.day) {
      <li class="core-row">
        <core-icon [name]="meal.isMeatless ? 'leaf' : 'restaurant'" />
        <span class="core-row-text">
          {{ meal.name }}
          <small>{{ 'plugin.lunch.dessert' | translate: { name: meal.dessert } }}</small>
        </span>
        <span class="core-badge">{{ meal.day | coreFormatDate: 'dddd' }}</span>
      </li>
    }
  </ul>
</div>`,
        },
      ],
      javascript: `
this.isMeatless = false;
this.findMeals = () => this.meals.filter((meal) => meal.isMeatless || !this.isMeatless);`,
      data: { meals: schoolDays(site.now()).map((day, index) => ({ ...MEALS[index], day: 1000 * day })) },
    }),
    // The account of the caller picks the diet, so nobody can ask for another person's. Those who
    // told the kitchen nothing eat meat and avoid nothing, which leaves a single row in the list.
    showDiet: ({ account }) => ({
      templates: [
        {
          html: `
<div class="core-column">
  <ul class="core-group">
    <li class="core-row">
      <core-icon [name]="meat ? 'restaurant' : 'leaf'" />
      <span class="core-row-text">{{ (meat ? 'plugin.lunch.meat' : 'plugin.lunch.nomeat') | translate }}</span>
    </li>
    @for (food of avoids; track food) {
      <li class="core-row">
        <core-icon name="hand" />
        <span class="core-row-text">{{ food }} <small>{{ 'plugin.lunch.avoids' | translate }}</small></span>
      </li>
    }
  </ul>
  <p>{{ 'plugin.lunch.change' | translate }}</p>
</div>`,
        },
      ],
      data: { ...(DIETS[account.id] ?? { meat: true, avoids: [] }) },
    }),
  },
};

/** Today and the next ones, as many as there are meals. */
function schoolDays(now: UnixSeconds): UnixSeconds[] {
  // Sunday is 0 and Saturday 6, and both leave 0 when divided by 6; Monday to Friday leave 1 to 5.
  // The weekday is that of the time zone in which the site runs.
  const isAtSchool = (day: UnixSeconds) => new Date(1000 * day).getDay() % 6 > 0;
  // Twice as many days as meals are enough to choose from: ten days in a row hold at least six
  // school days, and five are needed.
  const days = Array.from({ length: 2 * MEALS.length }, (_, index) => now + index * DAY);
  // From a Thursday this gives Thursday, Friday, Monday, Tuesday and Wednesday; from a Saturday,
  // Monday to Friday. Five school days in a row never repeat a weekday, so its name alone tells
  // them apart.
  return days.filter(isAtSchool).slice(0, MEALS.length);
}
