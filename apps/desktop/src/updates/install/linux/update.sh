# Runs as the user while the client is closed: waits for its end, has COPY_SCRIPT replace it, and opens it again.
# However it ends, it says so in the log, and a client opens.
set -euo pipefail
exec < /dev/null
# The log may lie on a full disk.
{ mkdir -p -- "${UPD_LOG%/*}" && echo >> "$UPD_LOG"; } 2> /dev/null || UPD_LOG=/dev/null
exec >> "$UPD_LOG" 2>&1

log() {
  printf '[%(%F %T)T] %s\n' -1 "$1" || true
}

STAGE=helper
MESSAGE=$UPDATE_FAILED

end() {
  local code=$?
  trap - EXIT
  trap '' HUP INT TERM
  set +e
  # The copy may have been killed after its last rename, so the install itself says how it went.
  if is_installed; then
    log "RESULT run=$RUN_ID status=ok"
    # Who opened the client during the copy got the old version, and the new one would hand over to it.
    stop_clients
    open_client --updated
  else
    log "RESULT run=$RUN_ID status=failed code=$code stage=$STAGE"
    # Who has read it here does not hear it again from the client.
    show_error "$MESSAGE" && log "CLIENT-ACK run=$RUN_ID"
    log 'opening the previous client'
    open_client
  fi
  # The next try loads it anew.
  case $EXTRACT_ROOT in */brd2_update_*) rm -rf -- "$EXTRACT_ROOT" ;; esac
  rm -rf -- "$SCRIPT_DIR"
}

# Without these, the exit trap would see a success.
trap 'exit 129' HUP
trap 'exit 130' INT
trap 'exit 143' TERM
trap end EXIT

is_installed() {
  [ -f "$SRC/resources/app-info.json" ] && [ -f "$DST/resources/app-info.json" ] &&
    [ "$(< "$SRC/resources/app-info.json")" = "$(< "$DST/resources/app-info.json")" ]
}

open_client() {
  nohup "$APP_EXE" "$@" > /dev/null 2>&1 &
}

# Where the language of the system is not installed, dialogs refuse a text with an "ä" in it.
in_unicode() (
  [ "$(locale charmap 2> /dev/null)" = UTF-8 ] || export LC_ALL=C.UTF-8
  "$@"
)

# Fails where perhaps nobody has read it.
show_error() {
  echo "ERROR: $1"
  if command -v zenity; then
    in_unicode zenity --error --no-markup --width=420 --title="$UPDATE_FAILED_TITLE" --text="$1"
  elif command -v kdialog; then
    in_unicode kdialog --title "$UPDATE_FAILED_TITLE" --error "$1"
  else
    ! command -v notify-send || notify-send --urgency=critical "$UPDATE_FAILED_TITLE" "$1"
    false
  fi > /dev/null
}

is_alive() {
  local stat
  # What has ended is a zombie until its parent asks for it.
  { read -r stat < "/proc/$1/stat"; } 2> /dev/null && [[ ${stat##*) } != Z* ]]
}

# The clients of this user that run from the install folder. Other programs there, and clients elsewhere, are let be.
list_clients() {
  local process name program
  for process in /proc/[0-9]*; do
    [ -O "$process" ] && { read -r name < "$process/comm"; } 2> /dev/null || continue
    [[ $name = brondal2 || $name = quorvelle2 ]] || continue
    program=$(readlink "$process/exe") || continue
    [[ $program = "$DST_REAL"/* ]] && is_alive "${process#/proc/}" && echo "${process#/proc/}"
  done
  return 0
}

stop_clients() {
  local signal clients
  for signal in TERM KILL; do
    clients=$(list_clients)
    [ -n "$clients" ] || return 0
    log "ending clients ($signal): ${clients//$'\n'/ }"
    kill -s "$signal" $clients || true
    # They may still have something to save.
    for _ in {1..20}; do
      sleep 0.4
      [ -n "$(list_clients)" ] || return 0
    done
  done
}

copy() {
  log "copy: unprivileged (uid $UID)"
  bash "$COPY_SCRIPT"
}

copy_elevated() {
  log 'copy: elevated (pkexec / sudo)'
  if command -v pkexec > /dev/null; then
    pkexec /bin/bash "$COPY_SCRIPT"
    return
  fi
  local password
  if command -v zenity > /dev/null; then
    password=$(in_unicode zenity --password --title="$UPDATE_FAILED_TITLE") || return 126
  elif command -v kdialog > /dev/null; then
    password=$(in_unicode kdialog --title "$UPDATE_FAILED_TITLE" --password 'Administrator password') || return 126
  else
    echo 'pkexec/zenity/kdialog missing - cannot request administrator permission.'
    return 127
  fi
  [ -n "$password" ] || return 126
  # On its own first: a wrong password is no failed copy.
  with_password "$password" sudo -S -p '' -v || return 127
  with_password "$password" sudo -S -p '' /bin/bash "$COPY_SCRIPT"
}

with_password() (
  # Whoever needs no password does not read it.
  set +o pipefail
  printf '%s\n' "$1" | "${@:2}"
)

# Killed outright, this script opens nothing any more. Its folder is the last thing that it removes.
end_in_its_place() {
  while is_alive $$; do sleep 0.4; done
  [ ! -d "$SCRIPT_DIR" ] || (exit 137) || end
}

DST_REAL=$(readlink -f -- "$DST" || echo "$DST")
end_in_its_place &

log "=== update-apply start run=$RUN_ID mode=folder ==="
log "src=$SRC dst=$DST elevation=$NEEDS_ELEVATION optional=$ELEVATION_OPTIONAL uid=$UID"

for _ in {1..75}; do
  is_alive "$WAIT_PID" || break
  sleep 0.4
done
stop_clients

STATUS=0
STAGE=copy
if [ "$NEEDS_ELEVATION" != 1 ] && [ -w "$DST" ]; then
  copy || STATUS=$?
else
  copy_elevated || STATUS=$?
  if [[ $STATUS = 126 || $STATUS = 127 ]]; then
    STAGE=auth
    MESSAGE=$ELEVATION_DENIED
    if [ "$ELEVATION_OPTIONAL" = 1 ] && [ -w "$DST" ]; then
      log "elevation declined (rc=$STATUS) - plain copy, ownership not repaired"
      STAGE=copy
      MESSAGE=$UPDATE_FAILED
      STATUS=0
      copy || STATUS=$?
    fi
  fi
fi
# What has stopped the copy stands last. When it was killed, only the shell has said something, and to nobody.
[ "$STAGE" = auth ] || ((STATUS > 128)) || MESSAGE+=$'\n\n'$(tail -n 1 -- "$UPD_LOG")
exit "$STATUS"
