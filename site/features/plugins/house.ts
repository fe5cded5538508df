/*
 * Shows a profile field as a coloured badge with the translated name of a house.
 */
import type { PluginPlan } from './plan';

/** A field of profiles: the house to which somebody belongs, in its colour. */
export const house: PluginPlan = {
  component: 'profilefield_house',
  addon: 'house',
  strings: {
    en: { otter: 'Otters', heron: 'Herons', newt: 'Newts' },
    es: { otter: 'Nutrias', heron: 'Garzas', newt: 'Tritones' },
  },
  handlers: { field: { delegate: 'CoreUserProfileFieldDelegate', method: 'showHouse' } },
  methods: {
    // The stored value is the key to both name and colour: 'heron' gives plugin.house.heron and
    // #33597e. A new house needs an entry in both languages and in the colour map.
    showHouse: () => ({
      templates: [
        {
          html: `
<h3>{{ field.name }}</h3>
<span class="core-badge" style="color: white" [style.background]="colour">
  {{ 'plugin.house.' + field.value | translate }}
</span>`,
        },
      ],
      javascript: `
return {
  componentInit() {
    this.colour = { otter: '#7a4a21', heron: '#33597e', newt: '#2f6b45' }[this.field.value];
  },
};`,
    }),
  },
};
