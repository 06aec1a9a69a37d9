// Push-to-talk reads the keys through the system itself. This module is only asked whether it is there.
export {}
