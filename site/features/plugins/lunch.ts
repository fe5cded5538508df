import { RAVI } from '../../seed/makers-course';
import type { PluginPlan } from './plan';

const DAY = 24 * 60 * 60;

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
    showMenu: ({ site }) => ({
      templates: [
        {
          html: `
<ion-list>
  <ion-item>
    <ion-toggle [(ngModel)]="isMeatless">{{ 'plugin.lunch.meatless' | translate }}</ion-toggle>
  </ion-item>
  @for (meal of findMeals(); track meal.day) {
    <ion-item>
      <ion-label>
        <p>{{ meal.day | coreFormatDate: 'dddd' }}</p>
        <h2>{{ meal.name }}</h2>
        <p>{{ 'plugin.lunch.dessert' | translate: { name: meal.dessert } }}</p>
      </ion-label>
    </ion-item>
  }
</ion-list>`,
        },
      ],
      javascript: `
this.isMeatless = false;
this.findMeals = () => this.meals.filter((meal) => meal.isMeatless || !this.isMeatless);`,
      data: { meals: MEALS.map((meal, index) => ({ ...meal, day: 1000 * (site.now() + index * DAY) })) },
    }),
    showDiet: ({ account }) => ({
      templates: [
        {
          html: `
<ion-list>
  <ion-item>
    <core-icon slot="start" [name]="meat ? 'fish' : 'leaf'" />
    <ion-label>{{ (meat ? 'plugin.lunch.meat' : 'plugin.lunch.nomeat') | translate }}</ion-label>
  </ion-item>
  @if (avoids.length) {
    <ion-item>
      <core-icon slot="start" name="hand-left" />
      <ion-label>
        <h2>{{ 'plugin.lunch.avoids' | translate }}</h2>
        @for (food of avoids; track food) { <p>{{ food }}</p> }
      </ion-label>
    </ion-item>
  }
</ion-list>
<p class="ion-padding-horizontal">{{ 'plugin.lunch.change' | translate }}</p>`,
        },
      ],
      data: { ...(DIETS[account.id] ?? { meat: true, avoids: [] }) },
    }),
  },
};
