// Font Awesome's icons under the names that the app uses, some of which have changed since.
export { default as faBold } from '@fortawesome/fontawesome-free/svgs/solid/bold.svg' with { loader: 'text' };
export { default as faItalic } from '@fortawesome/fontawesome-free/svgs/solid/italic.svg' with { loader: 'text' };
export { default as faUnderline } from '@fortawesome/fontawesome-free/svgs/solid/underline.svg' with { loader: 'text' };
export { default as faStrikethrough } from '@fortawesome/fontawesome-free/svgs/solid/strikethrough.svg' with {
  loader: 'text',
};
export { default as faHeader } from '@fortawesome/fontawesome-free/svgs/solid/heading.svg' with { loader: 'text' };
export { default as faListUl } from '@fortawesome/fontawesome-free/svgs/solid/list-ul.svg' with { loader: 'text' };
export { default as faListOl } from '@fortawesome/fontawesome-free/svgs/solid/list-ol.svg' with { loader: 'text' };
export { default as faEraser } from '@fortawesome/fontawesome-free/svgs/solid/eraser.svg' with { loader: 'text' };
export { default as faCode } from '@fortawesome/fontawesome-free/svgs/solid/code.svg' with { loader: 'text' };
export { default as faParagraph } from '@fortawesome/fontawesome-free/svgs/solid/paragraph.svg' with { loader: 'text' };
export { default as faPencilSquareO } from '@fortawesome/fontawesome-free/svgs/solid/pen-to-square.svg' with {
  loader: 'text',
};
export { default as faGraduationCap } from '@fortawesome/fontawesome-free/svgs/solid/graduation-cap.svg' with {
  loader: 'text',
};
export { default as faUniversity } from '@fortawesome/fontawesome-free/svgs/solid/building-columns.svg' with {
  loader: 'text',
};
export { default as faCubes } from '@fortawesome/fontawesome-free/svgs/solid/cubes.svg' with { loader: 'text' };
